// Creates the client's sounds: soft plucked notes of one scale, so that they fit together.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';

const FOLDER = new URL('../../client/public/assets/sounds/', import.meta.url);
const SAMPLE_RATE = 22_050;
const PEAK = 0.5;

/** Frequencies of a pentatonic scale on D, in which any two notes sound good together. */
const D4 = 293.66;
const A4 = 440;
const B4 = 493.88;
const D5 = 587.33;
const E5 = 659.26;
const FIS5 = 739.99;
const A5 = 880;
const B5 = 987.77;
const D6 = 1174.66;

/** For each file its length in seconds and its notes: [frequency, start, decay, loudness]. */
const SOUNDS = {
  'new-message': [0.7, [A5, 0, 0.12, 0.7], [D6, 0.09, 0.2, 1]],
  '1-second-of-silence': [1],
  'calls/call-ringing': [
    3.2,
    [D5, 0, 0.22, 0.8],
    [FIS5, 0.16, 0.22, 0.8],
    [A5, 0.32, 0.3, 1],
    [FIS5, 0.64, 0.22, 0.7],
    [A5, 0.8, 0.22, 0.8],
    [D6, 0.96, 0.45, 1],
  ],
  'calls/outgoing-ringtone': [
    3.6,
    [D4, 0, 0.5, 1],
    [A4, 0.02, 0.5, 0.7],
    [D4, 0.5, 0.6, 1],
    [A4, 0.52, 0.6, 0.7],
  ],
  'calls/call-end': [0.8, [A5, 0, 0.12, 0.8], [E5, 0.12, 0.14, 0.9], [A4, 0.26, 0.25, 1]],
  'calls/camera-on': [0.4, [D5, 0, 0.07, 0.8], [A5, 0.07, 0.1, 1]],
  'calls/camera-off': [0.4, [A5, 0, 0.07, 0.8], [D5, 0.07, 0.1, 1]],
  'calls/mute': [0.3, [E5, 0, 0.05, 1], [B4, 0.05, 0.07, 0.9]],
  'calls/unmute': [0.3, [B4, 0, 0.05, 0.9], [E5, 0.05, 0.07, 1]],
  'calls/raise-hand': [0.7, [D5, 0, 0.1, 0.7], [A5, 0.1, 0.1, 0.85], [D6, 0.2, 0.22, 1]],
  'calls/reaction': [0.35, [B5, 0, 0.06, 1], [D6, 0.05, 0.09, 0.8]],
  'calls/screenshare-start': [0.7, [A4, 0, 0.15, 0.8], [D5, 0.09, 0.15, 0.9], [FIS5, 0.18, 0.25, 1]],
  'calls/screenshare-stop': [0.7, [FIS5, 0, 0.15, 0.9], [D5, 0.09, 0.15, 0.9], [A4, 0.18, 0.25, 1]],
  'calls/user-join': [0.55, [D5, 0, 0.12, 0.8], [FIS5, 0.1, 0.2, 1]],
  'calls/user-leave': [0.55, [FIS5, 0, 0.12, 0.8], [D5, 0.1, 0.2, 1]],
  'calls/alone-in-call': [1.1, [B4, 0, 0.3, 0.9], [FIS5, 0.02, 0.3, 0.5], [A4, 0.34, 0.4, 1]],
};

/** Sounds like a struck bar, whose overtones fade before the tone does. */
function note(frequency, seconds, decay) {
  const turn = 2 * Math.PI * frequency * seconds;
  const attack = Math.min(1, seconds / 0.006);
  const tone =
    Math.sin(turn) +
    0.3 * Math.sin(2 * turn) * Math.exp((-2 * seconds) / decay) +
    0.12 * Math.sin(4 * turn) * Math.exp((-6 * seconds) / decay);
  return attack * tone * Math.exp(-seconds / decay);
}

function synthesize([length, ...notes]) {
  const samples = new Float64Array(Math.round(length * SAMPLE_RATE));
  for (const [frequency, start, decay, loudness] of notes) {
    for (let index = Math.ceil(start * SAMPLE_RATE); index < samples.length; index++) {
      samples[index] += loudness * note(frequency, index / SAMPLE_RATE - start, decay);
    }
  }
  // Adds a short echo, and fades out to avoid a click at the end.
  for (const [delay, gain] of [
    [0.043, 0.16],
    [0.071, 0.1],
  ]) {
    const offset = Math.round(delay * SAMPLE_RATE);
    for (let index = samples.length - 1; index >= offset; index--) {
      samples[index] += gain * samples[index - offset];
    }
  }
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0) || 1;
  const fade = 0.02 * SAMPLE_RATE;
  return samples.map(
    (sample, index) => (sample / loudest) * PEAK * Math.min(1, (samples.length - 1 - index) / fade),
  );
}

/** 16 bits, one channel. */
function wave(samples) {
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(SAMPLE_RATE, 24);
  file.writeUInt32LE(SAMPLE_RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  samples.forEach((sample, index) => file.writeInt16LE(Math.round(sample * 32_767), 44 + index * 2));
  return file;
}

for (const [name, score] of Object.entries(SOUNDS)) {
  const path = fileURLToPath(new URL(`${name}.wav`, FOLDER));
  const file = wave(synthesize(score));
  // An unchanged file isn't written, so that nothing is built again because of it.
  if (!existsSync(path) || !readFileSync(path).equals(file)) {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, file);
  }
}
