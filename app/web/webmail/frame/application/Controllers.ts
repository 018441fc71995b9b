import type { LaunchedController } from './ModuleDefinition.ts';

type Maker = () => LaunchedController;

/** The controllers of a window by their names; each is made when it is first asked for. */
export class Controllers {
  readonly #makers = new Map<string, Maker>();
  readonly #made = new Map<string, LaunchedController>();
  readonly #obtained: (name: string, controller: LaunchedController) => void;

  /** `obtained` is called with each new controller before it is given out. */
  constructor(obtained: (name: string, controller: LaunchedController) => void = () => {}) {
    this.#obtained = obtained;
  }

  /** Registers the function that makes a controller. */
  register(name: string, make: Maker): void {
    this.#makers.set(name, make);
  }

  get(name: string): LaunchedController | undefined {
    const known = this.#made.get(name);
    if (known) return known;
    const controller = this.#makers.get(name)?.();
    if (!controller) return undefined;
    this.#made.set(name, controller);
    this.#obtained(name, controller);
    return controller;
  }

  /** Ends a controller; the next request makes a new one. */
  drop(name: string): void {
    this.#made.get(name)?.destroy();
    this.#made.delete(name);
  }
}
