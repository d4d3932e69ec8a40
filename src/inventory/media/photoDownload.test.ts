/*
 * Checks how a product's photos are named and saved, with the functions that save files and draw
 * the watermark replaced by mocks. Before each test the savers are set to succeed, and a test
 * queues other outcomes where it needs them. The real code decides between saving by address,
 * reading the photo first and stopping, so the calls and the final notification show which way it
 * took.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { FileSaveResult } from "../../core/native/nativeFileDownloads";

type Save = (file: { filename: string; mimeType: string; blob?: Blob }) => Promise<Partial<FileSaveResult>>;
/**
 * Calls of vi.mock are moved above the imports, so the mocks they use have to be hoisted as well.
 */
const saveUrlFileToDownloads = vi.hoisted(() => vi.fn<Save>());
const saveBlobFileToDownloads = vi.hoisted(() => vi.fn<Save>());
/**
 * The drawing returns a PNG whatever it is given, which lets the last test see a change of type.
 */
const renderWatermarkedImage = vi.hoisted(() => vi.fn(async () => new Blob(["marked"], { type: "image/png" })));
vi.mock("../../core/native/nativeFileDownloads", () => ({ saveUrlFileToDownloads, saveBlobFileToDownloads }));
vi.mock("./watermark/renderWatermarkedImage", () => ({ renderWatermarkedImage }));

const { downloadProductPhotos, nameProductPhoto } = await import("./photoDownload");

const showNotification = vi.fn();
const shop = { storeId: "s1", storeName: "Café Luna", restaurantMode: false, catalogWatermark: {}, showNotification };
const photos = (...names: string[]) => ({
  id: "pan",
  name: "Pan",
  images: names.map((name) => `https://a.co/${name}`),
});

beforeEach(() => {
  vi.clearAllMocks();
  saveUrlFileToDownloads.mockResolvedValue({ saved: true });
  saveBlobFileToDownloads.mockResolvedValue({ saved: true });
  vi.stubGlobal("fetch", async (address: string) =>
    address.includes("gone") ? new Response("", { status: 404 }) : new Response("photo"),
  );
});

// The query and fragment don't count, so the first address ends in "JPEG" and not in "png".
// Endings other than png and webp, or none, give jpg.
test.each([
  ["https://a.co/o/pan%2F1.JPEG?alt=media#x.png", "jpg", "image/jpeg"],
  ["https://a.co/1.webp", "webp", "image/webp"],
  ["https://a.co/1.svg", "jpg", "image/jpeg"],
  ["https://a.co/photo", "jpg", "image/jpeg"],
  ["data:image/png;base64,AA", "png", "image/png"],
])("%s is saved as %s", (source, extension, mimeType) => {
  const filename = `quorvi-cafe-luna-pan-foto-03.${extension}`;
  expect(nameProductPhoto({ id: "pan", name: "Pan" }, source, 3, shop)).toEqual({ source, filename, mimeType });
});

test("a photo that can't be had stops no other", async () => {
  // The second photo fails twice: saving by address rejects, and the stubbed fetch answers 404
  // when the photo is read instead. The third uses the default success.
  saveUrlFileToDownloads.mockResolvedValueOnce({ saved: true }).mockRejectedValueOnce(new Error("no line"));
  await downloadProductPhotos(photos("1.jpg", "gone.jpg", "3.jpg"), shop);
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("Fotos descargadas (2). 1 no se pudo descargar.");
});

test("a browser gets time for each download, since Safari keeps only the last of those that come at once", async () => {
  vi.useFakeTimers();
  saveUrlFileToDownloads.mockResolvedValue({ saved: true, browserDownload: true });
  const download = downloadProductPhotos(photos("1.jpg", "2.jpg"), shop);
  // The second download may start only after the full 500 ms. No pause follows the last one, so
  // the promise then settles without more timers.
  await vi.advanceTimersByTimeAsync(499);
  expect(saveUrlFileToDownloads).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1);
  await download;
  expect(saveUrlFileToDownloads).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

test("whoever cancels one cancels all", async () => {
  saveUrlFileToDownloads.mockRejectedValueOnce(new Error("file_save_cancelled"));
  await downloadProductPhotos(photos("1.jpg", "2.jpg"), shop);
  expect(saveUrlFileToDownloads).toHaveBeenCalledOnce();
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("Descarga cancelada.", "info");
});

test("a store with a mark gets its photos with it, under their new type", async () => {
  const catalogWatermark = { enabled: true, layers: [{ text: "Café Luna" }] };
  await downloadProductPhotos(photos("1.webp"), { ...shop, catalogWatermark });
  // The source is a webp file, but name and type follow the drawn PNG.
  const file = { filename: "quorvi-cafe-luna-pan-foto-01.png", mimeType: "image/png" };
  expect(saveBlobFileToDownloads).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(file));
  expect(saveUrlFileToDownloads).not.toHaveBeenCalled();
});
