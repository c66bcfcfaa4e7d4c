import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { createServer } from '../server.ts';
import { digitsOfKeypad } from './passwords.ts';

/** Three pixels for one: keys of 50, 10 apart, as the application lays them over the picture. */
const KEY = 150;
const STEP = 180;

/** The ink on each key of a drawing. */
function keysOf(image: string): Buffer[] {
  const png = Buffer.from(image, 'base64');
  const [width, data] = [png.readUInt32BE(16), png.indexOf('IDAT')];
  const rows = inflateSync(png.subarray(data + 4, data + 4 + png.readUInt32BE(data - 4)));
  return Array.from({ length: 10 }, (_, position) => {
    const [x, y] = [(position % 5) * STEP, Math.floor(position / 5) * STEP];
    const lines = Array.from({ length: KEY }, (_, i) => (y + i) * (width + 1) + 1 + x);
    return Buffer.concat(lines.map((start) => rows.subarray(start, start + KEY)));
  });
}

test('draws each digit on the key that stands for it', async () => {
  const { app, demo } = await createServer();
  const draw = async () => {
    const { id, image } = (await app.inject('/public/virtualKeyboard')).json();
    const keys = keysOf(image);
    return [...'0123456789'].map((digit) => keys[digitsOfKeypad(demo, id)!.indexOf(digit)]);
  };
  const [first, second] = [await draw(), await draw()];
  const looksLike = (a: Buffer, b: Buffer) => a.every((ink, i) => Math.abs(ink - b[i]) < 10);
  const recognised = first.map((key) => second.findIndex((other) => looksLike(key, other)));
  expect(recognised).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
});

test('refuses a picture that would fill the memory', async () => {
  const { app } = await createServer();
  expect((await app.inject('/public/virtualKeyboard?width=1000000')).statusCode).toBe(400);
});
