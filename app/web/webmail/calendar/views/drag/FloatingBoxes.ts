import './drag.css';

/** The boxes that show a gesture: one in each container that it touches. */
export class FloatingBoxes {
  readonly #elements: HTMLElement[] = [];

  /** Stays the same element for as long as any box is shown. */
  get first(): HTMLElement | undefined {
    return this.#elements.at(0);
  }

  show<Place extends { t_container: HTMLElement }>(
    places: readonly Place[],
    draw: (element: HTMLElement, place: Place) => void,
  ): void {
    for (const element of this.#elements.splice(places.length)) element.remove();
    for (const [index, place] of places.entries()) {
      const element = (this.#elements[index] ??= Object.assign(document.createElement('div'), { ariaHidden: 'true' }));
      draw(element, place);
      if (element.parentNode !== place.t_container) place.t_container.append(element);
    }
  }

  destroy(): void {
    this.show([], () => {});
  }
}
