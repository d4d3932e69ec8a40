/*
 * Checks the history of downloaded guides by recording downloads and then reading the raw JSON
 * from localStorage. Old entries are dropped only while a new download is written, so the tests
 * look at storage after such a call.
 */
import { expect, test } from "vitest";
import { recordGuideDownload } from "./guideDownloadHistory";

const KEY = "quorvi-99envios-guide-downloads:s1";
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const saved = { saved: true, native: true, browserDownload: false, uri: "content://1" };
const readHistory = () => JSON.parse(localStorage.getItem(KEY) ?? "");

test("downloads are remembered for a week, and forgotten with the next one", () => {
  // A week is 168 hours: 169 falls out and 167 stays, with an hour to spare on either side.
  const old = { downloadedAt: hoursAgo(169) };
  const recent = { downloadedAt: hoursAgo(167) };
  localStorage.setItem(KEY, JSON.stringify({ "o1:guide": old, "o2:guide": recent, "o3:guide": "?" }));

  // Nothing was saved, so this call writes nothing and o4 must be missing below.
  recordGuideDownload("s1", { id: "o4", orderNumber: "Café 1" }, { ...saved, saved: false });
  recordGuideDownload("s1", { id: "o5", orderNumber: "Café/1" }, saved);
  expect(readHistory()).toEqual({
    "o2:guide": recent,
    "o5:Café/1": expect.objectContaining({ filename: "guia-99envios-Cafe-1.pdf", mimeType: "application/pdf" }),
  });
});

test.each(["[]", "{", "null"])(
  "a history that can't be read (%s) begins anew, with each guide of an order",
  (stored) => {
    localStorage.setItem(KEY, stored);
    const order = { id: "o1", orderNumber: "QV-7" };
    recordGuideDownload("s1", { ...order, shipping: { envios99: { guideNumber: "240" } } }, saved);
    // The guide number is part of the key, so this adds an entry instead of replacing the first.
    recordGuideDownload("s1", { ...order, shipping: { envios99: { guideNumber: "241" } } }, saved);
    expect(Object.keys(readHistory())).toEqual(["o1:240", "o1:241"]);
  },
);
