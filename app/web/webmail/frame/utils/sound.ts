import { appInterface } from '../start/AppInterface.ts';

export interface Sound {
  /** One sound plays at a time for each id; asked for again, it starts over. */
  id: string;
  mp3: string;
  ogg: string;
}

const players = new Map<string, HTMLAudioElement>();

/** One of the files in `sounds/`. The build names their content in the address, so that no cache keeps an old one. */
export function soundNamed(name: string, id = name): Sound {
  const address = (type: string) => `/webmail/resource/${name}.${type}?v=${import.meta.env?.VITE_SOUNDS_TAG ?? ''}`;
  return { id, mp3: address('mp3'), ogg: address('ogg') };
}

/**
 * Lets a sound play later by itself: Safari allows that only to an element that was loaded within a press. It needs no
 * source for that, so nothing is fetched before the sound plays.
 */
export function prepareSound(id: string): void {
  const player = createPlayer(id);
  const pressed = new AbortController();
  const unlock = () => {
    pressed.abort();
    player.load();
  };
  for (const press of ['click', 'keydown']) addEventListener(press, unlock, { capture: true, signal: pressed.signal });
}

export function playSound({ id, mp3, ogg }: Sound): void {
  const player = players.get(id) ?? createPlayer(id);
  if (player.canPlayType('audio/mpeg')) player.src = appInterface.getSoundUrl(mp3);
  else if (player.canPlayType('audio/ogg')) player.src = appInterface.getSoundUrl(ogg);
  else return;
  player.load();
  // browsers refuse to play before the user has touched the page
  player.play().catch(() => undefined);
}

function createPlayer(id: string): HTMLAudioElement {
  const player = document.createElement('audio');
  document.body.append(player);
  players.set(id, player);
  return player;
}
