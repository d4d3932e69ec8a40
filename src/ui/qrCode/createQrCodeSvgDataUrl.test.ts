// @vitest-environment jsdom
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { beforeAll, expect, test } from "vitest";
import { prepareZXingModule, readBarcodes } from "zxing-wasm/reader";
import { createQrCodeSvgDataUrl } from "./createQrCodeSvgDataUrl";

// The reader's WebAssembly comes from the installed package as bytes, so nothing is fetched. With
// `fireImmediately`, the await lasts until the module is ready for the first test.
beforeAll(async () => {
  const program = readFileSync(createRequire(import.meta.url).resolve("zxing-wasm/reader/zxing_reader.wasm"));
  // Copied because a Node buffer can be a view into a larger block of memory; the copy's `buffer`
  // holds exactly the file's bytes.
  const wasmBinary = new Uint8Array(program).buffer;
  await prepareZXingModule({ overrides: { wasmBinary }, fireImmediately: true });
});

function parseSvg(address: string): Element {
  const svg = decodeURIComponent(address.replace("data:image/svg+xml;charset=UTF-8,", ""));
  return new DOMParser().parseFromString(svg, "image/svg+xml").documentElement;
}

/** As the browser draws it, each square three pixels wide. */
function paint(svg: Element): ImageData {
  const scale = 3;
  // The view box includes the margin: a symbol of 41 squares gives 49, so the picture is 147
  // pixels wide.
  const width = scale * Number(svg.getAttribute("viewBox")?.split(" ")[2]);
  // Everything starts as opaque white, so only the dark squares in the group need painting.
  const data = new Uint8ClampedArray(4 * width * width).fill(255);
  for (const square of svg.querySelectorAll("g rect")) {
    const [left, top] = [scale * Number(square.getAttribute("x")), scale * Number(square.getAttribute("y"))];
    for (let row = top; row < top + scale; row++) {
      const start = row * width + left;
      // The 32-bit view counts in pixels, not bytes. On a little-endian machine this value is
      // opaque black.
      new Uint32Array(data.buffer).fill(0xff000000, start, start + scale);
    }
  }
  return { data, width, height: width, colorSpace: "srgb" };
}

// Most lengths lie at a limit between sizes: 100 bytes still fit version 6, with 4 * 6 + 17 = 41
// squares, and 101 need version 10. Bytes count, not letters: 60 times "ñ" is 120 bytes.
test.each([
  { name: "100 letters", text: "a".repeat(100), squares: 41 },
  { name: "101 letters", text: "a".repeat(101), squares: 57 },
  { name: "60 letters of two bytes", text: "ñ".repeat(60), squares: 57 },
  { name: "213 letters", text: "a".repeat(213), squares: 57 },
  { name: "214 letters", text: "a".repeat(214), squares: 77 },
  { name: "413 letters", text: "a".repeat(413), squares: 97 },
  { name: "666 letters", text: "a".repeat(666), squares: 97 },
])("a reader finds $name in a code of $squares squares", async ({ text, squares }) => {
  const svg = parseSvg(createQrCodeSvgDataUrl(text));
  expect(svg.getAttribute("viewBox")).toBe(`0 0 ${squares + 8} ${squares + 8}`);
  const found = await readBarcodes(paint(svg), { formats: ["QRCode"] });
  expect(found.map((code) => code.text)).toEqual([text]);
});

// The largest size takes 666 bytes, so this is one too many.
test("a text that no code can hold is refused", () => {
  expect(() => createQrCodeSvgDataUrl("a".repeat(667))).toThrow("El QR es demasiado largo para este flujo.");
});

// Unescaped, the quote would end the attribute and the rest would become markup. The parser undoes
// the escaping, so the attribute must read exactly as it was given.
test("a colour stays a colour, whatever it is", () => {
  const svg = parseSvg(createQrCodeSvgDataUrl("", { darkColor: `"/><script>&`, lightColor: "#fef3c7" }));
  expect(svg.querySelector("g")?.getAttribute("fill")).toBe(`"/><script>&`);
  expect(svg.querySelector("rect")?.getAttribute("fill")).toBe("#fef3c7");
  expect(svg.querySelector("script")).toBeNull();
});
