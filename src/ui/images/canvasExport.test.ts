// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { exportCanvasWithinBudget } from "./canvasExport";

// At 100 wide a PNG has 30,000 bytes. The transparent photo fits as a PNG at 60 (10,800), the
// opaque one as a JPEG at 80 with quality 0.8 (10,240).
test.each([
  { photo: "transparent", isTransparent: true, type: "image/png", widths: [100, 80, 60] },
  { photo: "opaque", isTransparent: false, type: "image/jpeg", widths: [100, 80] },
])("a browser that can't write WebP tries it once for each size of a photo ($photo)", async (example) => {
  const triedWidths: number[] = [];
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue({ drawImage() {}, fillRect() {} } as never);
  vi.spyOn(HTMLCanvasElement.prototype, "toDataURL").mockImplementation(function (
    this: HTMLCanvasElement,
    asked,
    quality = 1,
  ) {
    // Two qualities are on offer, so a width would stand here twice if the PNG given instead of
    // WebP weren't kept for the second.
    if (asked === "image/webp") triedWidths.push(this.width);
    // Browsers answer with a PNG when asked for a type they can't write.
    const type = asked === "image/jpeg" ? asked : "image/png";
    // Quality changes only the JPEG's weight.
    const bytesPerPoint = type === "image/jpeg" ? 2 * quality : 3;
    return `data:${type};base64,${btoa("A".repeat(this.width * this.height * bytesPerPoint))}`;
  });
  const canvas = Object.assign(document.createElement("canvas"), { width: 100, height: 100 });
  const options = { candidateWidths: [80, 60, 40], qualities: [0.9, 0.8] };
  const picture = await exportCanvasWithinBudget(canvas, 11_000, example.isTransparent, options);
  expect(picture).toMatch(new RegExp(`^data:${example.type};`));
  expect(triedWidths).toEqual(example.widths);
});
