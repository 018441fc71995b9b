import { changeToast, createToast, type Toast, type ToastValues } from './Toast.ts';
import { ToasterView } from './ToasterView.ts';

export interface ToastButton {
  text?: string;
  /** Gets the toast's id. */
  fn?(id: string): void;
  scope?: unknown;
}

export interface ToastConfig extends ToastValues {
  /** A button to act; the toast stays until it is removed. */
  button?: ToastButton;
  /** Its `fn` is called after the user has dismissed the toast. */
  dismissButton?: Omit<ToastButton, 'text'> | false;
}

/**
 * The strip across the top of the main window. It shows one notice at a time: the newest of the most severe kind.
 *
 *     const id = toaster.notify({ msg: …, type: 'warning', button: { text: …, fn: (id) => toaster.removeById(id) } });
 */
export class Toaster {
  /** The last one is seen. */
  readonly #toasts: Toast[] = [];
  readonly #actions = new Map<string, ToastButton>();
  readonly #dismissals = new Map<string, ToastButton>();
  #view: ToasterView | undefined;
  #made = 0;

  /** Adds a toast, or changes the one with the id given. Returns its id. */
  notify({ button, dismissButton, ...values }: ToastConfig, idToUpdate?: string): string {
    const id = idToUpdate ?? this.getToastId();
    if (button) {
      this.#actions.set(id, button);
      values.buttonText = button.text;
    }
    if (dismissButton) {
      this.#dismissals.set(id, dismissButton);
      values.hasDismissBtn = true;
    }
    const known = this.#toasts.find((toast) => toast.id === id);
    if (known) changeToast(known, values);
    else this.#toasts.push(createToast(id, values));
    this.#toasts.sort((one, other) => one.groupType - other.groupType || one.priority - other.priority);
    this.#show(known);
    return id;
  }

  removeById(id: string): void {
    const place = this.#toasts.findIndex((toast) => toast.id === id);
    if (place < 0) return;
    this.#toasts.splice(place, 1);
    this.#actions.delete(id);
    this.#dismissals.delete(id);
    this.#show();
  }

  /** For the frame to place. */
  getView(): ToasterView {
    if (this.#view) return this.#view;
    this.#view = new ToasterView();
    this.#view.on('dismiss', (view, { id }) => {
      const callback = this.#dismissals.get(id);
      this.removeById(id);
      callback?.fn?.call(callback.scope ?? view, id);
    });
    this.#view.on('actionclick', (view, { id }) => {
      const callback = this.#actions.get(id);
      callback?.fn?.call(callback.scope ?? view, id);
    });
    this.#show();
    return this.#view;
  }

  getToastId(): string {
    return `toast-${this.#made++}`;
  }

  #show(changed?: Toast): void {
    const seen = this.#toasts.at(-1);
    this.#view?.setModel(seen);
    if (seen && seen === changed) this.#view?.requestUpdate();
  }
}

/** The one of the main window. */
export const toaster = new Toaster();
