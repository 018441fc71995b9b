import type { Off } from '../Source.ts';

/** An element, or the document of an editor's frame, that takes files from the desktop. */
export interface FileTarget {
  readonly dom: Element | Document;
  /** Gets the class `takesFiles` while files are dragged over the target; by default the target's own element. */
  readonly highlighted?: Element;
  drop(files: File[], event: DragEvent): void;
}

/**
 * Hands files that are dragged in from outside to the innermost target under the pointer. Everywhere else they are
 * turned away, since the browser would open them in place of the client. Drags without files aren't touched.
 */
class FileDrops {
  readonly #targets = new Map<string, FileTarget>();
  readonly #bodies = new WeakSet<Element>();
  #highlighted: Element | undefined;

  /** A target given under a known name takes the place of the one before. The answer unsubscribes this one only. */
  subscribe(id: string, target: FileTarget): Off {
    this.#targets.set(id, target);
    this.init();
    return () => {
      if (this.#targets.get(id) === target) this.unsubscribe(id);
    };
  }

  unsubscribe(id: string): void {
    this.#targets.delete(id);
  }

  /** From now on files can't replace the page. */
  init(): void {
    this.registerIframeBody(document.body);
  }

  /** Drags over a frame aren't seen outside it, so each new document in one must be registered. */
  registerIframeBody(body: HTMLElement): void {
    if (this.#bodies.has(body)) return;
    this.#bodies.add(body);
    body.addEventListener('dragstart', ({ dataTransfer }) => dataTransfer?.setData(FROM_HERE, FROM_HERE));
    for (const name of ['dragenter', 'dragover'] as const) body.addEventListener(name, this.#over);
    body.addEventListener('dragleave', this.#leave);
    body.addEventListener('drop', this.#drop);
  }

  readonly #over = (event: DragEvent): void => {
    if (!hasFiles(event) || !event.dataTransfer) return;
    event.preventDefault();
    event.stopPropagation();
    const target = this.#targetOf(event);
    event.dataTransfer.dropEffect = target ? 'copy' : 'none';
    this.#highlight(target);
  };

  /** Without a next element the drag has left the document, or was broken off. */
  readonly #leave = ({ relatedTarget }: DragEvent): void => {
    if (!relatedTarget) this.#highlight(undefined);
  };

  readonly #drop = (event: DragEvent): void => {
    if (!hasFiles(event)) return;
    event.preventDefault();
    event.stopPropagation();
    this.#highlight(undefined);
    const files = [...(event.dataTransfer?.files ?? [])];
    if (files.length > 0) this.#targetOf(event)?.drop(files, event);
  };

  #highlight(target: FileTarget | undefined): void {
    const element = target?.highlighted ?? (target?.dom instanceof Element ? target.dom : undefined);
    if (element === this.#highlighted) return;
    this.#highlighted?.classList.remove('takesFiles');
    element?.classList.add('takesFiles');
    this.#highlighted = element;
  }

  #targetOf(event: DragEvent): FileTarget | undefined {
    for (let at = event.target as Node | null; at; at = at.parentNode) {
      for (const target of this.#targets.values()) if (target.dom === at) return target;
    }
    return undefined;
  }
}

export const fileDrops = new FileDrops();

/** Marks the drags that begin in this window. */
const FROM_HERE = `application/x-drag-${Math.random().toString(36).slice(2)}`;

/** Chromium also offers each picture of a page as a file. */
function hasFiles({ dataTransfer }: DragEvent): boolean {
  const types = dataTransfer?.types ?? [];
  return types.includes('Files') && !types.includes(FROM_HERE);
}
