import { reportFault } from '../../../ui/faults.ts';
import type { Off } from '../../../ui/Source.ts';
import { AppActions } from '../start/AppActions.ts';
import type { AppInterface } from '../start/AppInterface.ts';
import { type Location, toHash, toLocation } from './hashText.ts';
import { type Mask, matchMask } from './masks.ts';

/** A location by the names that its parts have in this window. */
export interface LocationParts {
  /** "window" in a message window; the main window has no such part. */
  main?: string;
  module?: string;
  action?: string;
  param?: string;
}
export type PartName = keyof LocationParts;

/**
 * Asked before the next navigation; false refuses it. Compare with the locator's `hash`, not with the address.
 * `isFromAddress`: the history, a link or a typed address led there.
 */
export type Guard = (parts: LocationParts, isFromAddress: boolean) => unknown;

/**
 * Runs for a navigation whose location matches its mask. Gets what follows the mask, what the mask matched, the whole
 * location by names, and whether it was forced. May return a guard.
 */
export type LocationHandler = (rest: Location, mask: Location, parts: LocationParts, isForced?: boolean) => unknown;

interface LocationListener {
  mask: Mask;
  handler: LocationHandler;
  scope: unknown;
}

/** One navigation, as given to the listeners; `Locator.resume` continues it. */
export interface Notification {
  readonly hash: string;
  readonly parts: LocationParts;
  readonly isForced: boolean | undefined;
  /** The address led there: a link, the history, or typing. */
  readonly isFromAddress: boolean;
  /** Of the place before. A listener that goes back there returns it. */
  readonly formerGuard: Guard | undefined;
}

/** The page's address, or its stand-in in tests. */
export interface Address {
  /** The text from "#" on; empty when there is none. Setting it makes an entry in the history. */
  hash: string;
  /** Sets the hash in place of the history's present entry. */
  replace(hash: string): void;
  reload(): void;
  /** Runs at every change of the hash, also after the locator's own. */
  onChange(run: () => void): void;
}

/** What the locator needs from its window. */
export interface LocatorServices {
  isIMEnabled(): boolean;
  /** Runs before the location changes, with the hash before the change. */
  pathChanged(module: string | undefined, action: string | undefined, previousHash: string): void;
  dispatch: AppInterface['dispatch'];
  /** Ends the request of the change feed that waits at the server, then calls back. */
  killRunningRequest(done: () => void): void;
  /** Closes what is dropped down from fields. */
  collapseFields?(): void;
  /** Answers a change of the address with another deed, as closing a dialog; the location then stays. */
  takesAddressChange?(): boolean;
  /** For error reports. */
  setModule?(module: string | undefined, action: string | undefined): void;
}

/** In these modules the address shows every part, and a missing part doesn't hide those behind it. */
const WHOLE_IN_ADDRESS = ['settings', 'messages'];

/**
 * Keeps the user's present place, in the address of the page and in full in `hash`, and calls the listeners of that
 * place:
 *
 *     locator.addListener('mail/view/', ([mailId]) => show(mailId));
 *     locator.go({ module: 'mail', action: 'view', param: mailId });
 */
export class Locator {
  #hash: string;
  #parts: readonly PartName[] = [];
  #lastVisiblePart: PartName | undefined;
  #visibleHash = '';
  #isRunning = false;
  /**
   * The navigation came from the address: a correction replaces the entry in the history, or Back would always lead
   * here again.
   */
  #isFollowing = false;
  #guard: Guard | undefined;
  readonly #listeners = new Set<LocationListener>();
  /** The listeners that have had the last navigation. */
  #told = new Set<LocationListener>();
  #notification: Notification | undefined;
  readonly #address: Address;
  readonly #services: LocatorServices;

  constructor(address: Address, services: LocatorServices) {
    this.#address = address;
    this.#services = services;
    this.#hash = toHash(this.getLocation());
  }

  /** The location that was applied last, whole, as the text of an address. */
  get hash(): string {
    return this.#hash;
  }

  /** The names of the parts in this window, in their order. */
  setParts(names: readonly PartName[]): void {
    this.#parts = names;
  }

  /** The last part that the address shows; without one it shows all. */
  setLastVisiblePart(name: PartName): void {
    this.#lastVisiblePart = name;
  }

  /**
   * Starts to follow the address. A location given here is written without telling anybody. Without one the locator
   * goes where the address leads, as soon as the client's start has run to its end.
   */
  run(parts?: LocationParts): void {
    if (!this.#isRunning) this.#address.onChange(() => this.refresh());
    this.#isRunning = true;
    if (parts) this.#follow(() => this.set(parts));
    setTimeout(() => this.refresh());
  }

  /**
   * A mask that begins with "/" matches at the beginning of a location, any other where a part begins, the last place
   * first; the empty one matches every location. Of a list the first mask that matches counts. The returned function undoes it.
   */
  addListener(mask: Mask, handler: LocationHandler, scope: unknown = this): Off {
    const listener = { mask, handler, scope };
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** The present or the last navigation; none after a location was set silently. */
  get notification(): Notification | undefined {
    return this.#notification;
  }

  /**
   * Gives a navigation to the listeners that were registered since, for a place whose code had to be loaded first.
   * False when the user has gone elsewhere meanwhile; then no listener runs.
   */
  resume(notification: Notification): boolean {
    if (notification !== this.#notification) return false;
    this.#runListeners(notification);
    return true;
  }

  /** Navigates, unless the guard refuses; returns whether it did. */
  go(parts: LocationParts, isForced?: boolean): boolean {
    this.#services.setModule?.(parts.module, parts.action);
    if (!this.#isRunning) return false;
    this.#withoutChat(parts);
    const target = this.locationFromParts(parts);
    const oldLocationParts = this.getLocation();
    if (this.#isRefused(parts)) return false;
    this.#services.collapseFields?.();
    this.set(parts);
    this.#notify(target, isForced);
    this.#services.dispatch(AppActions.locationChange({ oldLocationParts, newLocationParts: this.getLocation() }));
    return true;
  }

  forceGo(parts: LocationParts): boolean {
    return this.go(parts, true);
  }

  /** Sets a location without guard and listeners; `replaces` replaces the entry in the history. */
  set(parts: LocationParts, replaces = this.#isFollowing): void {
    if (!this.#isRunning) return;
    this.#notification = undefined;
    this.#services.pathChanged(parts.module, parts.action, this.hash);
    this.#withoutChat(parts);
    this.#visibleHash = toHash(this.locationFromParts(parts, this.#lastVisiblePart));
    if (replaces) this.#address.replace(this.#visibleHash);
    else this.#address.hash = this.#visibleHash;
    this.#hash = toHash(this.locationFromParts(parts));
  }

  /** Follows an address that was changed from outside: by the history, a link or the user. */
  refresh(): void {
    if (!this.#isRunning || this.#address.hash === this.#visibleHash) return;
    if (this.getLocation().length === 0) {
      this.#address.replace(this.#visibleHash); // an empty link leads nowhere
      return;
    }
    const hasGone = !this.#services.takesAddressChange?.() && this.#follow(() => this.go(this.getParts()));
    // as a new entry, so that after "Back" the history is as it was before
    if (!hasGone) this.#address.hash = this.#visibleHash;
  }

  /** Puts the present location into the entry of the history that is shown. */
  restoreAddress(): void {
    this.#address.replace(this.#visibleHash);
  }

  /** Loads the page anew, at another place if one is given. */
  reloadPage(parts?: LocationParts): void {
    this.#services.killRunningRequest(() => {
      if (this.#isRunning && parts) this.#address.hash = toHash(this.locationFromParts(parts));
      this.#address.reload();
    });
  }

  /** The location in the address; with a mask, what follows it in the full location. */
  get(mask?: Mask): Location {
    if (mask === undefined) return this.getLocation();
    return matchMask(mask, this.hash)?.rest ?? [];
  }

  getParts(mask?: Mask): LocationParts {
    return this.partsFromLocation(this.get(mask));
  }

  getLocation(): Location {
    return toLocation(this.#address.hash);
  }

  partsFromLocation(location: Location): LocationParts {
    return Object.fromEntries(this.#parts.slice(0, location.length).map((name, index) => [name, location[index]]));
  }

  /**
   * Parts missing at the beginning are taken from the address, so `{ action }` stays in the module; what follows a later
   * gap is dropped. Ends with the part `last`, if given.
   */
  locationFromParts(parts: LocationParts, last?: PartName): Location {
    if (WHOLE_IN_ADDRESS.includes(parts.module ?? '')) {
      return this.#parts.flatMap((name) => parts[name] ?? []);
    }
    const current = this.getLocation();
    const partAt = (index: number) => {
      const name = this.#parts[index];
      return name && parts[name];
    };
    let end = 0;
    while (end < current.length && !partAt(end)) end++;
    const location = current.slice(0, end);
    for (let part = partAt(end); part; part = partAt(++end)) location.push(part);
    return last && this.#parts.includes(last) ? location.slice(0, this.#parts.indexOf(last) + 1) : location;
  }

  #isRefused(parts: LocationParts): boolean {
    try {
      return this.#guard?.(parts, this.#isFollowing) === false;
    } catch (error) {
      reportFault(error); // a guard that throws must not keep the user in this place for ever
      return false;
    }
  }

  #follow<T>(navigate: () => T): T {
    const before = this.#isFollowing;
    this.#isFollowing = true;
    try {
      return navigate();
    } finally {
      this.#isFollowing = before;
    }
  }

  /** Without chat, its addresses lead to the mail module; the caller's object is changed accordingly. */
  #withoutChat(parts: LocationParts): void {
    if (parts.module === 'messages' && !this.#services.isIMEnabled()) parts.module = 'mail';
  }

  #notify(target: Location, isForced: boolean | undefined): void {
    const formerGuard = this.#guard;
    this.#guard = undefined;
    this.#told = new Set();
    this.#notification = {
      hash: toHash(target),
      parts: this.partsFromLocation(target),
      isForced,
      isFromAddress: this.#isFollowing,
      formerGuard,
    };
    this.#runListeners(this.#notification);
  }

  #runListeners({ hash, parts, isForced }: Notification): void {
    const told = this.#told;
    // the set also gives listeners added meanwhile, such as that of a module just made
    for (const listener of this.#listeners) {
      if (told.has(listener)) continue;
      told.add(listener);
      const found = matchMask(listener.mask, hash);
      if (!found) continue;
      try {
        const guard = listener.handler.call(listener.scope, found.rest, found.mask, parts, isForced);
        if (typeof guard === 'function') this.#guard = guard as Guard; // a handler answers a guard or nothing of interest
      } catch (error) {
        reportFault(error);
      }
    }
  }
}
