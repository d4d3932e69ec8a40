/*
 * Checks how a picture for the watermark is fetched and decoded, without a real network or image
 * decoder. Each test replaces the globals it depends on, and the shared hook puts them back. The
 * tests about time limits run on fake timers, which they switch on and off themselves, because the
 * hook doesn't restore those.
 */
import { afterEach, expect, test, vi } from "vitest";

const deployment = vi.hoisted(() => ({ imageProxyUrl: "" }));
vi.mock("../../../core/settings/deploymentSettings", async (load) => ({
  ...(await load<object>()),
  // The getter is read anew at each use, so an address set inside a test reaches the module that
  // was imported before it.
  get imageProxyUrl() {
    return deployment.imageProxyUrl;
  },
}));

const { decodeWatermarkImage, fetchWatermarkSourceBlob } = await import("./watermarkPictures");

afterEach(() => vi.unstubAllGlobals());

const proxy = "https://proxy.test/";
const byProxy = `${proxy}?url=https%3A%2F%2Fa.co%2F1.jpg&output=webp&q=100`;
const failure =
  "No se pudo descargar una foto pública para aplicar la marca de agua. Revisa que la imagen siga disponible.";

// The proxy is a second try, made only for an https address and only where a proxy is set up.
test.each([
  { source: "https://a.co/1.jpg", asked: ["https://a.co/1.jpg"] },
  { source: "https://a.co/1.jpg", imageProxyUrl: proxy, asked: ["https://a.co/1.jpg", byProxy] },
  { source: "http://a.co/1.jpg", imageProxyUrl: proxy, asked: ["http://a.co/1.jpg"] },
])("$source is looked for at $asked", async ({ source, imageProxyUrl = "", asked }) => {
  deployment.imageProxyUrl = imageProxyUrl;
  const fetched = vi.fn(async (_: string) => new Response("", { status: 404 }));
  vi.stubGlobal("fetch", fetched);
  const cause = expect.objectContaining({ message: "catalog-watermark-image-fetch-failed" });
  await expect(fetchWatermarkSourceBlob(source)).rejects.toMatchObject({ message: failure, cause });
  expect(fetched.mock.calls.map(([address]) => address)).toEqual(asked);
});

test("on a slow line a photo takes as long as it takes, and one that stops coming is given up", async () => {
  vi.useFakeTimers();
  const serve = (partCount: number) =>
    vi.stubGlobal("fetch", async (_: string, { signal }: RequestInit) => {
      let sent = 0;
      const body = new ReadableStream({
        async pull(controller) {
          if (sent === partCount) return controller.close();
          // Each of the first five parts comes after 20 seconds. A sixth gets no timer, so only
          // the abort signal can end its wait.
          await new Promise((resolve, reject) => {
            signal?.addEventListener("abort", reject);
            if (sent < 5) setTimeout(resolve, 20_000);
          });
          sent++;
          controller.enqueue(new Uint8Array(1_000));
        },
      });
      return new Response(body, { headers: { "Content-Type": "image/webp" } });
    });
  serve(5);
  const slow = fetchWatermarkSourceBlob("http://a.co/1.jpg");
  // Five parts take 5 × 20 = 100 seconds. That is well over the limit of 30, which counts only the
  // silence between parts.
  await vi.advanceTimersByTimeAsync(100_000);
  expect(await slow).toMatchObject({ size: 5_000, type: "image/webp" });
  serve(6);
  // The expectation is attached before the clock moves, so that the rejection finds a handler when
  // it comes.
  const stopped = expect(fetchWatermarkSourceBlob("http://a.co/1.jpg")).rejects.toThrow(failure);
  // The five parts take 100 seconds, and 30 more of silence use up the limit.
  await vi.advanceTimersByTimeAsync(130_000);
  await stopped;
  vi.useRealTimers();
});

test("a picture that lies in the record needs no network", async () => {
  vi.stubGlobal("fetch", undefined);
  expect(await fetchWatermarkSourceBlob("data:image/jpg;base64,AAAA")).toMatchObject({ size: 3, type: "image/jpeg" });
  await expect(fetchWatermarkSourceBlob("")).rejects.toThrow("catalog-watermark-image-url-missing");
});

test("a picture that takes too long to decode is given up", async () => {
  vi.useFakeTimers();
  // Neither this promise nor the empty Image below ever reports a result, so only the time limit
  // can end the decoding.
  vi.stubGlobal("createImageBitmap", () => new Promise(() => {}));
  vi.stubGlobal("Image", class {});
  const decoding = expect(decodeWatermarkImage(new Blob(["x"]))).rejects.toThrow("La imagen tardó demasiado");
  await vi.advanceTimersByTimeAsync(30_000);
  await decoding;
  vi.useRealTimers();
});
