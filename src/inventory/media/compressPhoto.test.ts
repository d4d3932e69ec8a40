// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { buildInventoryThumbnail } from "./thumbnail";

// Decoding is replaced by a fixed size, as jsdom can't decode pictures.
vi.mock("../../ui/images/scaledPhoto", () => ({
  readScaledPhoto: async () => ({ width: 640, height: 480, close() {} }),
}));

test.each([
  { writable: ["image/webp", "image/jpeg", "image/png"], type: "image/webp", ground: "" },
  { writable: ["image/jpeg", "image/png"], type: "image/jpeg", ground: "#ffffff" },
])("a browser that writes $writable makes small copies as $type", async ({ writable, type, ground }) => {
  const pen = { fillStyle: "", fillRect() {}, drawImage() {} };
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  // Imitates a browser, which returns a PNG when it can't write the type it was asked for. That
  // answer makes the encoder go on from WebP to JPEG.
  vi.spyOn(HTMLCanvasElement.prototype, "toBlob").mockImplementation((give, asked = "") =>
    give(new Blob(["photo"], { type: writable.includes(asked) ? asked : "image/png" })),
  );
  expect((await buildInventoryThumbnail(new Blob(["photo"])))?.picture.type).toBe(type);
  // The pen's colour changes only if a ground is painted, which JPEG needs because it has no
  // transparency.
  expect(pen.fillStyle).toBe(ground);
});
