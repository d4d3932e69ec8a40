/*
 * Starts copying a slow picture, copies a quick one meanwhile, and lets the slow one finish last.
 * The fake clipboard keeps what reaches it, which shows that the late picture was turned away.
 */
import { afterEach, expect, test, vi } from "vitest";
import { copyImage, isNewestCopy } from "./copyImage";
import type { ImagePayload } from "./imagePayload";

afterEach(() => vi.unstubAllGlobals());

test("a picture that is drawn too late doesn't replace the one that was copied meanwhile", async () => {
  const clipboard: string[] = [];
  vi.stubGlobal(
    "ClipboardItem",
    class {
      constructor(readonly content: Record<string, Promise<Blob>>) {}
    },
  );
  // Waits for the promised content before it keeps anything, so a picture that rejects leaves no
  // trace and passes its error on.
  const write = async ([{ content }]: [{ content: Record<string, Promise<Blob>> }]) => {
    clipboard.push(await ((await content["image/png"]) as Blob).text());
  };
  vi.stubGlobal("navigator", { clipboard: { write } });

  const draw = (text: string): ImagePayload => ({ blob: new Blob([text]), base64Content: "", mimeType: "image/png" });
  let finish = (_: ImagePayload) => {};
  const slow = { image: new Promise<ImagePayload>((resolve) => (finish = resolve)), filename: "eva.png" };
  const quick = { image: Promise.resolve(draw("Luis")), filename: "luis.png" };
  // Not awaited yet: it can't settle until `finish` is called below.
  const copyingSlow = copyImage(slow);
  expect(await copyImage(quick)).toBe(true);
  finish(draw("Eva"));
  await expect(copyingSlow).rejects.toThrow("image-outdated");
  expect(clipboard).toEqual(["Luis"]);
  expect([slow, quick].map(isNewestCopy)).toEqual([false, true]);
});
