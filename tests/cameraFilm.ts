/*
 * Builds an uncompressed Y4M film in memory from barcodes. A text header comes first, then frames
 * that each hold a marker, a plane of brightness and the planes of colour. ZXing draws each symbol
 * at one pixel per module, and the enlargement happens here.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { prepareZXingModule, type WriteInputBarcodeFormat, writeBarcode } from "zxing-wasm/writer";

/** Films for the browser's simulated camera, which repeats them endlessly. */
const WIDTH = 640;
const HEIGHT = 480;
const FRAMES_PER_SECOND = 10;
const SECONDS_PER_CODE = 0.5;
/**
 * With 4:2:0 sampling, each of the two colour planes has a quarter of the picture's pixels,
 * together half. The value 128 means no colour.
 */
const NO_COLOUR = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);

export interface PrintedCode {
  text: string;
  format: WriteInputBarcodeFormat;
}

/** Films the codes one after the other, in black on white in the middle of the picture. */
export async function filmCodes(codes: PrintedCode[]): Promise<Buffer> {
  const writer = createRequire(import.meta.url).resolve("zxing-wasm/writer/zxing_writer.wasm");
  // Copying the bytes gives a buffer that holds exactly the module, whereas Node's own buffer may
  // be part of a larger one.
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(writer)).buffer } });
  const film = [Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F${FRAMES_PER_SECOND}:1 C420jpeg\n`)];
  for (const { text, format } of codes) {
    const { symbol } = await writeBarcode(text, { format, scale: 1 });
    const frame = Buffer.concat([Buffer.from("FRAME\n"), drawBrightness(symbol), NO_COLOUR]);
    // 10 × 0.5 gives 5 equal frames for each code.
    for (let count = 0; count < FRAMES_PER_SECOND * SECONDS_PER_CODE; count++) film.push(frame);
  }
  return Buffer.concat(film);
}

function drawBrightness({ data, width, height }: { data: Uint8ClampedArray; width: number; height: number }): Buffer {
  const picture = Buffer.alloc(WIDTH * HEIGHT, 255);
  // A whole-number scale keeps the modules equally wide. A symbol of 21 × 21 gets min(13.3, 11.4),
  // rounded down to 11, so it is 231 pixels wide and starts at 204 from the left and 124 from the
  // top. Above 280 × 240 modules the scale is 0 and the picture stays white.
  const scale = Math.floor(Math.min(280 / width, 240 / height));
  const [left, top] = [Math.floor((WIDTH - width * scale) / 2), Math.floor((HEIGHT - height * scale) / 2)];
  for (let y = 0; y < height * scale; y++) {
    for (let x = 0; x < width * scale; x++) {
      const point = data[Math.floor(y / scale) * width + Math.floor(x / scale)] ?? 255;
      picture[(top + y) * WIDTH + left + x] = point;
    }
  }
  return picture;
}
