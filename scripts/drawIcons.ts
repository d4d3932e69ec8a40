// Draws the site's icons and its sharing picture from the marks in `scripts/icons`: run `npx tsx scripts/drawIcons.ts`.
import { readFileSync, writeFileSync } from "node:fs";
import { chromium, type Page } from "playwright-core";
import { findChromium } from "./chromium";

/**
 * The mark is also the name of an SVG file in `scripts/icons`, so a new one needs a file of that
 * name.
 */
interface Icon {
  mark: "quorvi" | "chat" | "whatsapp";
  /**
   * Width and height in pixels. For FAVICONS it must stay at 255 or below, because joinIcons
   * writes it into a single byte and writeUInt8 throws for more.
   */
  size: number;
  /**
   * The size of the mark as a share of the icon's width. Small icons need a larger one. Devices may crop a square icon
   * to its middle 80%.
   */
  markShare: number;
  /** A "bare" mark has a background of its own. */
  shape?: "rounded" | "square" | "bare";
}

/**
 * The keys are paths below `public`, whose folders must exist already, as writing a file doesn't
 * create them. The maskable icons keep their mark small: 0.54 of 512 is about 276 pixels, and even
 * the diagonal of a square that size, about 391, fits into the middle 80%, about 410.
 */
const ICONS: Record<string, Icon> = {
  "pwa-icon-192-v10.png": { mark: "quorvi", size: 192, markShare: 0.64 },
  "pwa-icon-512-v10.png": { mark: "quorvi", size: 512, markShare: 0.64 },
  "pwa-icon-maskable-192-v10.png": { mark: "quorvi", size: 192, markShare: 0.54, shape: "square" },
  "pwa-icon-maskable-512-v10.png": { mark: "quorvi", size: 512, markShare: 0.54, shape: "square" },
  "apple-touch-icon-v10.png": { mark: "quorvi", size: 180, markShare: 0.62, shape: "square" },
  "chat-icon-192-v5.png": { mark: "chat", size: 192, markShare: 0.54, shape: "square" },
  "chat-icon-512-v5.png": { mark: "chat", size: 512, markShare: 0.54, shape: "square" },
  "chat-favicon-64-v5.png": { mark: "chat", size: 64, markShare: 0.72 },
  "icons/whatsapp-round.png": { mark: "whatsapp", size: 96, markShare: 1, shape: "bare" },
};

/**
 * The share falls as the size grows: about 14 of 16 pixels, but about 36 of 48. This order is also
 * the order inside the ICO file.
 */
const FAVICONS: Icon[] = [
  { mark: "quorvi", size: 16, markShare: 0.86 },
  { mark: "quorvi", size: 32, markShare: 0.8 },
  { mark: "quorvi", size: 48, markShare: 0.76 },
];

/**
 * If no browser is found, the path is undefined and Playwright looks for one of its own.
 */
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
// The icons are drawn one after the other because they share a page: photograph changes its size
// and content, so two drawings at once would spoil each other.
for (const [file, icon] of Object.entries(ICONS)) writeFileSync(`public/${file}`, await drawIcon(page, icon));

const favicons: Buffer[] = [];
// These pictures stay in memory, since joinIcons needs them all before it can write the header.
for (const icon of FAVICONS) favicons.push(await drawIcon(page, icon));
writeFileSync("public/favicon.ico", joinIcons(favicons));
writeFileSync("public/share-card.png", await drawShareCard(page));
await browser.close();

async function drawIcon(page: Page, { mark, size, markShare, shape = "rounded" }: Icon): Promise<Buffer> {
  // A rounded icon of 192 pixels gets corners of about 42 pixels. The other shapes fill the whole
  // square.
  const corner = shape === "rounded" ? size * 0.22 : 0;
  // Without a ground, whatever the mark leaves open stays transparent in the PNG.
  const ground = shape === "bare" ? "none" : "#000";
  const content = `<div style="display: grid; place-items: center; height: 100%; background: ${ground}; border-radius: ${corner}px">
    <img src="${readMark(mark)}" style="width: ${100 * markShare}%">
  </div>`;
  return photograph(page, content, { width: size, height: size });
}

function drawShareCard(page: Page): Promise<Buffer> {
  const content = `<div style="display: flex; align-items: center; gap: 72px; height: 100%; padding: 0 96px; background: #07090d;
    color: #fff; font: 40px/52px system-ui, sans-serif; box-sizing: border-box">
    <img src="${readMark("quorvi")}" style="width: 260px">
    <div>
      <div style="font-size: 112px; font-weight: 700; line-height: 120px">Quorvi</div>
      <div style="margin-top: 16px; color: #cbd5e1">La app para administrar tu negocio: ventas, inventario, fiados y finanzas</div>
    </div>
  </div>`;
  return photograph(page, content, { width: 1200, height: 630 });
}

/**
 * The viewport has exactly the size of the picture, so the screenshot needs no cropping. The full
 * height of html and body lets the content's own 100% reach the bottom, and omitBackground keeps
 * the area outside rounded corners transparent instead of white.
 */
async function photograph(page: Page, content: string, size: { width: number; height: number }): Promise<Buffer> {
  await page.setViewportSize(size);
  await page.setContent(`<style>html, body { height: 100%; margin: 0 }</style>${content}`);
  return page.screenshot({ omitBackground: true });
}

/**
 * The file is embedded as a data URL, so the page, which has no address of its own, needn't load
 * anything from the disk.
 */
function readMark(mark: Icon["mark"]): string {
  return `data:image/svg+xml;base64,${readFileSync(`scripts/icons/${mark}.svg`, "base64")}`;
}

/** Writes an ICO file: a header, an entry of 16 bytes for each picture, then the pictures. */
function joinIcons(pictures: Buffer[]): Buffer {
  // The buffer starts as zeros, so fields that aren't written below, such as the reserved ones,
  // are 0. Three pictures need 6 + 48 = 54 bytes.
  const header = Buffer.alloc(6 + 16 * pictures.length);
  // Type 1 means icon; 2 would be a cursor.
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(pictures.length, 4);
  // The first picture follows the header directly. With three pictures it starts at byte 54, and
  // if it has 400 bytes, the second starts at 454.
  let position = header.length;
  for (const [index, picture] of pictures.entries()) {
    const entry = 6 + 16 * index;
    // A PNG has its width at byte 16 and its height at byte 20.
    header.writeUInt8(picture.readUInt32BE(16), entry);
    header.writeUInt8(picture.readUInt32BE(20), entry + 1);
    // One colour plane and, in the next field, 32 bits for each pixel.
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(picture.length, entry + 8);
    // Counted from the start of the file, not from the end of the header.
    header.writeUInt32LE(position, entry + 12);
    position += picture.length;
  }
  // The pictures must follow in the order of their entries, or the positions would point to the
  // wrong ones.
  return Buffer.concat([header, ...pictures]);
}
