import { crc32, deflateSync } from 'node:zlib';
import type { KeyboardParams } from '../../src/app/core/security/auth.model.ts';

type Point = [x: number, y: number];

const arc = (x: number, y: number, rx: number, ry: number, from: number, to: number): Point[] =>
  Array.from({ length: 33 }, (_, i) => {
    const angle = ((from + ((to - from) * i) / 32) * Math.PI) / 180;
    return [x + rx * Math.cos(angle), y + ry * Math.sin(angle)];
  });
const turned = (lines: Point[][]) => lines.map((line) => line.map(([x, y]): Point => [10 - x, 16 - y]));

const SIX = [arc(5, 11, 4.8, 5, 0, 360), arc(9.6, 11, 9.4, 11.2, 180, 250)];

/** The lines of each digit, in a box of 10 by 16. */
const DIGITS: Point[][][] = [
  [arc(5, 8, 4.8, 8, 0, 360)],
  [
    [
      [1.6, 3.2],
      [5.6, 0],
      [5.6, 16],
    ],
  ],
  [[...arc(5, 4.7, 4.5, 4.7, 190, 400), [0.6, 16], [9.6, 16]]],
  [[...arc(4.8, 3.9, 4.2, 3.9, 200, 450), ...arc(4.8, 11.9, 4.8, 4.1, 270, 515)]],
  [
    [
      [7.4, 16],
      [7.4, 0],
      [0, 11.6],
      [10, 11.6],
    ],
  ],
  [[[8.8, 0], [1.7, 0], [0.9, 7.6], ...arc(4.7, 10.8, 4.9, 5.2, 225, 510)]],
  SIX,
  [
    [
      [0.4, 0],
      [9.6, 0],
      [3.8, 16],
    ],
  ],
  [arc(5, 3.9, 4, 3.9, 0, 360), arc(5, 11.9, 4.8, 4.1, 0, 360)],
  turned(SIX),
];
const BOX = { width: 10, height: 16, line: 2.4 };

/** Pixels for each pixel asked for, so that phones show sharp digits. */
const SHARPNESS = 3;

/** The query of a keypad, with the values of one that is not told. */
export const KEYPAD_QUERY = {
  type: 'object',
  properties: {
    width: { type: 'integer', minimum: 20, maximum: 100, default: 52 },
    height: { type: 'integer', minimum: 20, maximum: 100, default: 55 },
    spacingWidth: { type: 'integer', minimum: 0, maximum: 10, default: 5 },
    spacingHeight: { type: 'integer', minimum: 0, maximum: 10, default: 5 },
    nbCol: { type: 'integer', minimum: 1, maximum: 10, default: 5 },
    nbLine: { type: 'integer', minimum: 1, maximum: 10, default: 2 },
    fontSize: { type: 'integer', minimum: 5, maximum: 50, default: 15 },
    textColor: { type: 'string', pattern: '^[0-9A-Fa-f]{6}$', default: 'FFFFFF' },
  },
};

/** Draws the digits on a transparent ground, row by row, each where a round key goes. A PNG in Base64. */
export function drawKeypad(digits: string, params: KeyboardParams): string {
  const { width, height, spacingWidth, spacingHeight, nbCol, nbLine, fontSize, textColor } = params;
  const step = Math.max(width + spacingWidth, height + spacingHeight) * SHARPNESS;
  const gapX = 2 * spacingWidth * SHARPNESS;
  const gapY = 2 * spacingHeight * SHARPNESS;
  const picture = new Picture(nbCol * step - gapX, nbLine * step - gapY);
  // A font's size is in points, of which its digits take seven tenths.
  const scale = (fontSize * (4 / 3) * 0.7 * SHARPNESS) / BOX.height;
  [...digits].forEach((digit, position) => {
    const x = (position % nbCol) * step + (step - gapX) / 2;
    const y = Math.floor(position / nbCol) * step + (step - gapY) / 2;
    const place = ([px, py]: Point): Point => [x + (px - BOX.width / 2) * scale, y + (py - BOX.height / 2) * scale];
    for (const line of DIGITS[Number(digit)]) picture.draw(line.map(place), BOX.line * scale);
  });
  return picture.toPng(textColor).toString('base64');
}

/** How much of each pixel is inked, from 0 to 255. */
class Picture {
  private readonly width: number;
  private readonly height: number;
  private readonly ink: Uint8Array;

  constructor(width: number, height: number) {
    this.width = width;
    this.height = height;
    this.ink = new Uint8Array(width * height);
  }

  draw(line: Point[], thickness: number) {
    const reach = thickness / 2 + 1;
    line.slice(1).forEach((to, i) => {
      const from = line[i];
      const [left, right] = [from[0], to[0]].sort((a, b) => a - b);
      const [top, bottom] = [from[1], to[1]].sort((a, b) => a - b);
      for (let y = Math.max(0, Math.floor(top - reach)); y < Math.min(this.height, bottom + reach); y++) {
        for (let x = Math.max(0, Math.floor(left - reach)); x < Math.min(this.width, right + reach); x++) {
          const inked = thickness / 2 + 0.5 - distance([x + 0.5, y + 0.5], from, to);
          const index = y * this.width + x;
          this.ink[index] = Math.max(this.ink[index], 255 * Math.min(1, Math.max(0, inked)));
        }
      }
    });
  }

  /** The picture has one colour in 256 degrees of transparency, so that the ink is its own index. */
  toPng(colour: string): Buffer {
    const header = Buffer.alloc(13);
    header.writeUInt32BE(this.width, 0);
    header.writeUInt32BE(this.height, 4);
    header.set([8, 3], 8);
    const rows = Buffer.alloc((this.width + 1) * this.height);
    for (let y = 0; y < this.height; y++) {
      rows.set(this.ink.subarray(y * this.width, (y + 1) * this.width), y * (this.width + 1) + 1);
    }
    return Buffer.concat([
      Buffer.from('89504e470d0a1a0a', 'hex'),
      chunk('IHDR', header),
      chunk('PLTE', Buffer.from(colour.repeat(256), 'hex')),
      chunk('tRNS', Buffer.from(Array.from({ length: 256 }, (_, i) => i))),
      chunk('IDAT', deflateSync(rows)),
      chunk('IEND', Buffer.alloc(0)),
    ]);
  }
}

function distance([x, y]: Point, [ax, ay]: Point, [bx, by]: Point): number {
  const [dx, dy] = [bx - ax, by - ay];
  const along = Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1)));
  return Math.hypot(x - ax - along * dx, y - ay - along * dy);
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  const size = Buffer.alloc(4);
  size.writeUInt32BE(data.length);
  const check = Buffer.alloc(4);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([size, body, check]);
}
