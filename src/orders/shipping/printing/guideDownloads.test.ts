/*
 * Checks under which key a downloaded guide is known, and what reading and recording do with old
 * or unreadable entries. All of the storage tests share the key of the store s1.
 */
import { expect, test } from "vitest";
import { getGuideDownloadKey, readGuideDownloads, recordGuideDownload } from "./guideDownloads";

const KEY = "quorvi-99envios-guide-downloads:s1";
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const saved = { saved: true, native: true, browserDownload: false, uri: "content://1" };

// The guide number comes before the order number, and a fixed word stands in when both are
// missing. The id is trimmed.
test.each([
  { order: { id: "o1", orderNumber: "QV-7", shipping: { envios99: { guideNumber: "240" } } }, key: "o1:240" },
  { order: { id: " o1 ", orderNumber: "QV-7" }, key: "o1:QV-7" },
  { order: { id: "o1" }, key: "o1:guide" },
])("a downloaded file is known as $key", ({ order, key }) => {
  expect(getGuideDownloadKey(order)).toBe(key);
});

test("downloads are remembered for a week, and forgotten with the next one", () => {
  const old = { downloadedAt: hoursAgo(169) };
  const recent = { downloadedAt: hoursAgo(167) };
  localStorage.setItem(KEY, JSON.stringify({ "o1:guide": old, "o2:guide": recent, "o3:guide": "?" }));
  // Reading alone leaves out the entry of 169 hours and the one that is no object.
  expect(readGuideDownloads("s1")).toEqual({ "o2:guide": recent });

  recordGuideDownload("s1", { id: "o4", orderNumber: "Café 1" }, { ...saved, saved: false });
  // This key held the expired entry, which the new one replaces. Without any number, the file is
  // named after the order's id.
  recordGuideDownload("s1", { id: "o1" }, saved);
  recordGuideDownload("s1", { id: "o5", orderNumber: "Café/1" }, saved);
  expect(JSON.parse(localStorage.getItem(KEY) ?? "")).toEqual({
    "o2:guide": recent,
    "o1:guide": expect.objectContaining({ uri: "content://1", filename: "guia-99envios-o1.pdf" }),
    "o5:Café/1": expect.objectContaining({ filename: "guia-99envios-Cafe-1.pdf", mimeType: "application/pdf" }),
  });

  for (const unreadable of ["[]", "{", "null"]) {
    localStorage.setItem(KEY, unreadable);
    expect(readGuideDownloads("s1")).toEqual({});
  }
});
