/** What happens between a press and its release, once the pointer has moved far enough to mean a drag. */
export interface DragTrack {
  /** How far, in pixels, the pointer moves before the press becomes a drag; 4 by default. */
  threshold?: number;
  /** False: no drag begins here. */
  start(press: PointerEvent): boolean | void;
  move(event: PointerEvent): void;
  /** The button was released; without an event the drag was broken off. */
  end(event: PointerEvent | undefined): void;
  /** Esc breaks the drag off. */
  endsOnEscape?: boolean;
}

/**
 * Follows a press that may become a drag. Until then the press stays an ordinary one: rows are selected, buttons click.
 * The source may be made during its first press, and be handed that press.
 */
export function trackDrag(press: PointerEvent, track: DragTrack): void {
  const { clientX, clientY, pointerId, target } = press;
  const { threshold = 4 } = track;
  if (!(target instanceof Element)) return;
  const { ownerDocument } = target;
  const stop = new AbortController();
  const options = { capture: true, signal: stop.signal };
  let isDrag = false;
  let showTitle = () => {};

  const finish = (event: PointerEvent | undefined) => {
    stop.abort();
    if (!isDrag) return;
    showTitle();
    holdClick(ownerDocument);
    track.end(event);
  };
  const listen = <K extends keyof DocumentEventMap>(name: K, run: (event: DocumentEventMap[K]) => void) =>
    ownerDocument.addEventListener(name, run, options);

  listen('pointermove', (event) => {
    if (event.pointerId !== pointerId) return;
    if (!isDrag) {
      if (Math.hypot(event.clientX - clientX, event.clientY - clientY) < threshold) return;
      if (track.start(press) === false) {
        stop.abort();
        return;
      }
      isDrag = true;
      showTitle = withoutTitle(target);
      // only now: a captured pointer would take clicks away from what was pressed
      if (target.isConnected) target.setPointerCapture(pointerId);
    }
    track.move(event);
  });
  listen('pointerup', (event) => {
    if (event.pointerId === pointerId) finish(event);
  });
  listen('pointercancel', (event) => {
    if (event.pointerId === pointerId) finish(undefined);
  });
  listen('keydown', (event) => {
    if (!isDrag || !track.endsOnEscape || event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    finish(undefined);
    holdClickOfRelease(ownerDocument);
  });
  // the browser's own drag of an image or a link would take the pointer away
  listen('dragstart', (event) => event.preventDefault());
}

/**
 * Firefox would show the title of what is dragged at the pointer, over the places to drop it on. An empty title hides
 * those of the elements around it too.
 */
function withoutTitle(element: Element): () => void {
  const title = element.getAttribute('title');
  element.setAttribute('title', '');
  return () => {
    if (element.getAttribute('title') !== '') return; // drawn anew meanwhile
    if (title === null) element.removeAttribute('title');
    else element.setAttribute('title', title);
  };
}

/** After Esc the button is still down. */
function holdClickOfRelease(page: Document): void {
  const stop = new AbortController();
  const onPointer = ({ type }: PointerEvent) => {
    stop.abort();
    if (type === 'pointerup') holdClick(page); // else the release has got lost, and this is the next press
  };
  for (const name of ['pointerup', 'pointerdown'] as const)
    page.addEventListener(name, onPointer, { capture: true, signal: stop.signal });
}

/** The release of a drag is no click on what lies there. */
function holdClick(page: Document): void {
  const swallow = (event: Event) => event.stopPropagation();
  page.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => page.removeEventListener('click', swallow, { capture: true }));
}
