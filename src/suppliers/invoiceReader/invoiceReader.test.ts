/*
 * Runs the analyzer from end to end on files made in memory or on disk, with a real XML reader and
 * ZIP packer. It checks which reader a file reaches, and how a reading ends when its file vanishes
 * or when somebody stops it.
 */
import { openAsBlob, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { strToU8, zipSync } from "fflate";
import { JSDOM } from "jsdom";
import { expect, test, vi } from "vitest";
import { buildUblInvoice } from "../testing/ublInvoices";
import { createInvoiceAnalyzer } from "./invoiceReader";

// Node has no DOMParser of its own, and the XML can't be parsed without one.
vi.stubGlobal("DOMParser", new JSDOM("", { url: "http://localhost" }).window.DOMParser);
const xml = buildUblInvoice();

test.each([
  { file: new File([xml], "FACTURA.XML"), kind: "ubl-xml" },
  { file: new File([xml], "factura", { type: "text/xml" }), kind: "ubl-xml" },
  { file: new File([zipSync({ "fe/factura.xml": strToU8(xml) })], "factura.zip"), kind: "zip" },
])("$file.name is read as $kind", async ({ file, kind }) => {
  const draft = await createInvoiceAnalyzer().analyze(file);
  expect(draft).toMatchObject({ documentNumber: "FE-1042", direction: "inbound", source: { kind } });
  expect(draft.originalFile).toBe(file);
});

test("a file that changed since it was chosen has to be chosen again", async () => {
  const path = join(tmpdir(), `factura-${process.pid}.xml`);
  writeFileSync(path, xml);
  // This file keeps pointing at the one on disk, so deleting that makes the next read fail as it
  // does on a phone.
  const file = new File([await openAsBlob(path)], "factura.xml");
  rmSync(path);
  await expect(createInvoiceAnalyzer().analyze(file)).rejects.toThrow("El archivo ya no está disponible.");
});

test.each([
  { who: "the person cancels it", stop: (reading: AbortController) => reading.abort() },
  {
    who: "its screen closes",
    stop: (_: unknown, analyzer: ReturnType<typeof createInvoiceAnalyzer>) => analyzer.dispose(),
  },
])("a reading that takes for ever ends at once when $who", async ({ stop }) => {
  // Reading the whole file never settles, so the promise can only end through the abort.
  const endless = Object.assign(new File([xml], "a.xml"), { arrayBuffer: () => new Promise<never>(() => {}) });
  const [analyzer, reading] = [createInvoiceAnalyzer(), new AbortController()];
  const draft = analyzer.analyze(endless, { signal: reading.signal });
  // No wait is needed before stopping: analyze registers its controller before its first await, so
  // dispose already finds it.
  stop(reading, analyzer);
  await expect(draft).rejects.toMatchObject({ name: "AbortError" });
});
