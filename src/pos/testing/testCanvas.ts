import { vi } from "vitest";

/** The test page's canvases draw nothing. These remember what was written on them, and give this picture of it. */
export function stubCanvases(picture: Blob | null) {
  const written: string[] = [];
  const drawImage = vi.fn();
  const pen = {
    drawImage,
    measureText: ({ length }: string) => ({ width: length * 10 }),
    fillText: (text: string) => void written.push(text),
  };
  const paint = new Proxy(pen, { get: (target, name) => Reflect.get(target, name) ?? (() => {}) });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(paint as never);
  const toBlob = vi.spyOn(HTMLCanvasElement.prototype, "toBlob").mockImplementation((give) => give(picture));
  return { written, drawImage, toBlob };
}
