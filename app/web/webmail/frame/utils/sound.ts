import { appInterface } from '../start/AppInterface.ts';

export interface Sound {
  /** One sound plays at a time for each id; asked for again, it starts over. */
  id: string;
  mp3: string;
  ogg: string;
}

const players = new Map<string, HTMLAudioElement>();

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
