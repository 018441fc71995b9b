let sink: ((error: unknown) => void) | undefined;

/** Where exceptions of listeners and redraws go; without one they take the platform's ordinary course. */
export function setFaultSink(next: ((error: unknown) => void) | undefined): void {
  sink = next;
}

/** Reports an exception without stopping the work around it. */
export function reportFault(error: unknown): void {
  if (sink) sink(error);
  else if (typeof globalThis.reportError === 'function') globalThis.reportError(error);
  else {
    setTimeout(() => {
      throw error;
    });
  }
}
