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

export function playSound(sound: Sound): void {
  const player = players.get(sound.id) ?? createPlayer(sound);
  if (!player.src) return;
  player.load();
  // browsers refuse to play before the user has touched the page
  player.play().catch(() => undefined);
}

function createPlayer({ id, mp3, ogg }: Sound): HTMLAudioElement {
  const player = document.createElement('audio');
  if (player.canPlayType('audio/mpeg')) player.src = appInterface.getSoundUrl(mp3);
  else if (player.canPlayType('audio/ogg')) player.src = appInterface.getSoundUrl(ogg);
  document.body.append(player);
  players.set(id, player);
  return player;
}
