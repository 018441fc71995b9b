import { mkdirSync, writeFileSync } from 'node:fs';
import { createMp3Encoder, createOggEncoder } from 'wasm-media-encoders';

const FOLDER = 'app/web/webmail/sounds';
const SAMPLE_RATE = 44_100;
/** Seconds in which a tone swells, and in which the whole sound fades out; a hard edge would click. */
const ATTACK = 0.008;
const RELEASE = 0.08;

interface Sound {
  seconds: number;
  /** Each starts at its time and fades to 1/e within `decay` seconds. */
  tones: { at: number; hertz: number; decay: number }[];
}

const SOUNDS: Record<string, Sound> = {
  // two short high notes, falling
  chat: {
    seconds: 0.4,
    tones: [
      { at: 0, hertz: 1318.51, decay: 0.05 },
      { at: 0.09, hertz: 987.77, decay: 0.09 },
    ],
  },
  // a rising major chord
  reminder: {
    seconds: 0.95,
    tones: [
      { at: 0, hertz: 587.33, decay: 0.16 },
      { at: 0.13, hertz: 739.99, decay: 0.16 },
      { at: 0.26, hertz: 880, decay: 0.22 },
    ],
  },
};

/** Computes the client's sounds and writes each as MP3 and Ogg. The files are checked in. */
export default async function sounds(): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  const encoders = { mp3: await createMp3Encoder(), ogg: await createOggEncoder() };
  for (const [name, sound] of Object.entries(SOUNDS)) {
    const samples = samplesOf(sound);
    for (const [type, encoder] of Object.entries(encoders)) {
      // with a fixed serial number the same sound gives the same file
      encoder.configure({ sampleRate: SAMPLE_RATE, channels: 1, vbrQuality: 4, oggSerialNo: 1 });
      // the encoder reuses its buffer, so the first part is copied before the second is made
      const body = Buffer.from(encoder.encode([samples]));
      writeFileSync(`${FOLDER}/${name}.${type}`, Buffer.concat([body, encoder.finalize()]));
    }
  }
}

function samplesOf({ seconds, tones }: Sound): Float32Array {
  return Float32Array.from({ length: Math.round(seconds * SAMPLE_RATE) }, (_, index) => {
    const time = index / SAMPLE_RATE;
    let sum = 0;
    for (const { at, hertz, decay } of tones) {
      const age = time - at;
      if (age < 0) continue;
      const phase = 2 * Math.PI * hertz * age;
      sum += (Math.sin(phase) + 0.15 * Math.sin(2 * phase)) * Math.min(age / ATTACK, 1) * Math.exp(-age / decay);
    }
    return 0.22 * sum * Math.min((seconds - time) / RELEASE, 1);
  });
}
