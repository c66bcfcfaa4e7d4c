const RATE = 4000;
const BEEP = 0.12;

/** The sound of a key: as many beeps as its digit, a long one for zero. A WAV file as an address. */
export function digitSound(digit: number): string {
  const seconds = digit === 0 ? 0.6 : digit * 2 * BEEP;
  const samples = Buffer.alloc(Math.round(seconds * RATE), 128);
  for (let i = 0; i < samples.length; i++) {
    const time = i / RATE;
    const sounds = digit === 0 || time % (2 * BEEP) < BEEP;
    if (sounds) samples[i] = 128 + Math.round(80 * Math.sin(2 * Math.PI * 660 * time));
  }
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  header.writeUInt32LE(36 + samples.length, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20); // plain samples
  header.writeUInt16LE(1, 22); // one channel
  header.writeUInt32LE(RATE, 24);
  header.writeUInt32LE(RATE, 28);
  header.writeUInt16LE(1, 32);
  header.writeUInt16LE(8, 34); // bits each
  header.write('data', 36);
  header.writeUInt32LE(samples.length, 40);
  return `data:audio/wav;base64,${Buffer.concat([header, samples]).toString('base64')}`;
}
