import { deflateSync } from "node:zlib";
import { computeCrc32 } from "../../../src/core/runtime/storedZip";

type Color = readonly [red: number, green: number, blue: number];

const SIDE = 320;
const PAPER: Color = [244, 241, 235];
const WHITE: Color = [255, 255, 255];

/** Draws a thing of that colour with a label on it, as a PNG. Other shops' pictures are files, and not drawings. */
export function drawPicture(color: Color): Buffer {
  const spine = color.map((part) => Math.round(part * 0.8)) as unknown as Color;
  const rows = Array.from({ length: SIDE }, (_, y) => {
    const pixels = Array.from({ length: SIDE }, (_, x) => {
      if (x < 80 || x >= 240 || y < 50 || y >= 270) return PAPER;
      if (x < 100) return spine;
      return x >= 125 && x < 215 && y >= 90 && y < 140 ? WHITE : color;
    });
    // Each row of a PNG begins with its filter. 0 means that the pixels are stored unchanged.
    return Buffer.from([0, ...pixels.flat()]);
  });
  const header = Buffer.alloc(13);
  header.writeUInt32BE(SIDE, 0);
  header.writeUInt32BE(SIDE, 4);
  // Eight bits for each of the three colours.
  header.set([8, 2], 8);
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  const content = deflateSync(Buffer.concat(rows));
  return Buffer.concat([signature, chunk("IHDR", header), chunk("IDAT", content), chunk("IEND", Buffer.alloc(0))]);
}

function chunk(name: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(name), content]);
  const frame = Buffer.alloc(named.length + 8);
  frame.writeUInt32BE(content.length, 0);
  named.copy(frame, 4);
  frame.writeUInt32BE(computeCrc32(new Uint8Array(named)), named.length + 4);
  return frame;
}
