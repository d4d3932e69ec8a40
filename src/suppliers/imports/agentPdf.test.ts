/*
 * Builds the agent's PDF from sample imports and reads its texts back, to check what is printed,
 * how it is split into pages and that no amount in pesos slips in. Most tests go from a record
 * through the quote to the PDF and then through `readTexts`. The later ones run the whole
 * generation with the file saving replaced by a mock, and check the notification and the import's
 * history, which is kept in an in-memory IndexedDB.
 */
import "fake-indexeddb/auto";
import { decodePDFRawStream, PDFArray, PDFDocument, PDFRawStream } from "pdf-lib";
import { expect, test, vi } from "vitest";
import { buildImportAgentPdf } from "./agentPdf";
import { buildImportAgentQuote } from "./agentQuote";
import { buildImportAgentPdfFileName, generateImportAgentPdf } from "./generateAgentPdf";
import { listImportActivity } from "./importStore";
import { type ImportRecordInput, normalizeImportRecord } from "./normalizeImport";

/**
 * Vitest moves `vi.mock` above the imports, so the function that its factory uses has to be
 * hoisted as well.
 */
const saveFile = vi.hoisted(() => vi.fn());
// Replaces only the saving of the file. The other exports of the module stay real.
vi.mock("../../core/native/nativeFileDownloads", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  saveBlobFileWithNativePicker: saveFile,
}));

const PHOTO =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

/**
 * The amounts in pesos are deliberately unusual, so that finding one of them in the PDF can't be a
 * coincidence.
 */
const lamp = {
  id: "lamp",
  name: "Lámpara ☕ de pie",
  description: "Con regulador",
  imageAsset: PHOTO,
  quantity: 25,
  unitPriceUsd: 2.125,
  boxes: 3,
  boxWeightKg: 4,
  boxDimensionsCm: { length: 50, width: 40, height: 50 },
  colombiaFreightUsd: 7.5,
  supplierName: "Fábrica Ñandú",
  supplierSku: "L-7",
  notes: "Frágil\nNo apilar",
  salePriceCop: 48_765,
  productSpecificCostsCop: 31_234,
  internalChinaFreightCop: 21_987,
};
const fan = {
  id: "fan",
  name: "Ventilador",
  quantity: 10,
  unitPriceUsd: 6,
  salePriceCop: 93_210,
  imageAsset: "data:image/png;base64,AAAA",
};
const may: ImportRecordInput = {
  id: "may",
  storeId: "s1",
  code: "IMP-2026-0005",
  name: "Importación de mayo",
  createdAt: "2026-05-03T12:00:00.000Z",
  exchangeRate: { officialTrm: 4_123, bankSpreadValue: 2.5 },
  costs: { serviceCostCop: 412_345, hiddenReserveCop: 98_765, internationalFreightCop: 765_432 },
  items: [lamp, fan],
};

/** Reads the texts of each page, in the order in which they were written. */
async function readTexts(file: Blob): Promise<string[][]> {
  // Works on the raw drawing commands of each page, since pdf-lib has no function that extracts
  // text.
  const document = await PDFDocument.load(await file.arrayBuffer());
  return document.getPages().map(({ node }) => {
    const contents = node.Contents();
    // `expect.fail` throws, so the empty result is never used. The `return` only narrows the type
    // for the lines below.
    if (!(contents instanceof PDFArray)) return expect.fail("a page without contents");
    const streams = contents.asArray().map((reference) => node.context.lookup(reference));
    // The streams are stored encoded and have to be decoded first. Latin-1 maps each byte to one
    // character, so nothing is lost before the texts are picked out.
    const commands = streams.map((stream) =>
      stream instanceof PDFRawStream ? Buffer.from(decodePDFRawStream(stream).decode()).toString("latin1") : "",
    );
    // Finds each hexadecimal string that the `Tj` operator draws, such as `<4C2D37> Tj` for "L-7".
    // Non-breaking spaces become plain ones, so the expected texts can be typed normally.
    return [...commands.join("\n").matchAll(/<([0-9A-F]*)> Tj/g)].map(([, letters = ""]) =>
      Buffer.from(letters, "hex").toString("latin1").replaceAll("\u00a0", " "),
    );
  });
}

const print = async (given: ImportRecordInput) => readTexts(await buildImportAgentPdf(buildImportAgentQuote(given)));

test("the agent reads what to buy and ship, in letters that every reader has", async () => {
  // Takes the texts of the first page, which are compared in full and in order, so an additional
  // line fails the test too. The 25 lamps in 3 boxes make 9 per box, rounded up, and leave 25 − 2
  // × 9 = 7 for the partial one. The volume is 3 × 0.5 × 0.4 × 0.5 = 0.3 CBM. The volumetric
  // weight is 3 × 100,000 / 5000 = 60 kg, which exceeds the real 12 kg and so becomes the billable
  // weight.
  const [texts = []] = await print(may);
  expect(texts).toEqual([
    "Importacion de mayo",
    "IMP-2026-0005  |  3/5/2026  |  2 referencias",
    "1. Lampara de pie",
    "Con regulador",
    "Cantidad: 25  |  Unidad: US$ 2.125  |  Productos: US$ 53.125",
    "Envios USD: US$ 7.50  |  Productos + envios: US$ 60.625",
    "Cajas: 3  |  Unidades/caja: 9  |  Peso total: 12 kg",
    "Caja: 50 x 40 x 50 cm  |  Peso/caja: 4 kg  |  Volumen: 0,3 CBM",
    "Caja parcial: 7 unidades  |  0 x 0 x 0 cm  |  0 kg",
    "Proveedor: Fabrica Nandu  |  SKU: L-7",
    "Direccion: No registrada",
    "Contacto: No registrado",
    "Notas: Fragil",
    "No apilar",
    // The photo of the second product is damaged.
    "FOTO NO DISPONIBLE",
    "2. Ventilador",
    "Cantidad: 10  |  Unidad: US$ 6.00  |  Productos: US$ 60.00",
    "Cajas: 0  |  Unidades/caja: 0  |  Peso total: 0 kg",
    "Caja: 0 x 0 x 0 cm  |  Peso/caja: 0 kg  |  Volumen: 0 CBM",
    "Proveedor: No registrado",
    "Direccion: No registrada",
    "Contacto: No registrado",
    "Resumen",
    ...["PRODUCTOS USD", "US$ 113.125", "ENVIOS USD", "US$ 7.50", "TOTAL OPERACION USD", "US$ 120.625"],
    ...["UNIDADES", "35", "CAJAS", "3", "PROVEEDORES", "1"],
    ...["PESO REAL TOTAL", "12 kg", "VOLUMEN TOTAL", "0,3 CBM", "PESO FACTURABLE ESTIMADO", "60 kg"],
    "Peso volumetrico estimado: 60 kg con divisor 5000 cm3/kg. Confirmar tarifa y divisor con la agencia.",
    "Quorvi | Pagina 1 de 1",
  ]);
});

/** Lists every amount in pesos that an import holds, at any depth. */
function listPesos(value: unknown, name = ""): number[] {
  // Recognizes pesos by the end of the field's name. Amounts below 100 are left out, because such
  // short numbers could also occur in the PDF as quantities or sizes. A number directly inside an
  // array has only its index as a name and isn't collected.
  if (typeof value === "number") return /(Cop|Rate|Trm)$/.test(name) && value >= 100 ? [value] : [];
  if (typeof value !== "object" || value === null) return [];
  return Object.entries(value).flatMap(([field, inner]) => listPesos(inner, field));
}

test("no amount in pesos gets to the agent", async () => {
  // Uses the normalized record, so that derived amounts are checked along with the typed ones.
  const amounts = listPesos(normalizeImportRecord(may));
  // Makes sure that the search found the amounts, since the loop below would pass with an empty
  // list. The last one is derived: 4123 × 1.025 = 4226.075, rounded to 4226.08.
  expect(amounts).toEqual(expect.arrayContaining([lamp.salePriceCop, fan.salePriceCop, 98_765, 4_226.08]));
  const text = (await print(may)).flat().join("\n");
  for (const amount of amounts) {
    // Covers the plain number and both ways of grouping: 48765, 48.765 and 48,765.
    for (const written of [String(amount), amount.toLocaleString("es-CO"), amount.toLocaleString("en-US")]) {
      expect(text).not.toContain(written);
    }
  }
  expect(text).not.toMatch(/venta|ganancia|margen|resguardo|cop\b/i);
});

test("a long list goes on from page to page, and its summary stays in one piece", async () => {
  // Seven of these products fill a page, so 14 fill two exactly and the summary has to move to a
  // third.
  const items = Array.from({ length: 14 }, (_, index) => ({ name: `Caja ${index + 1}`, quantity: 1 }));
  const pages = await print({ ...may, items });
  // Keeps only the texts that mark a block: the numbered product names, the heading of the summary
  // and the footer.
  const blocks = pages.map((texts) => texts.filter((text) => /^\d+\. |^Resumen|^Quorvi/.test(text)));
  const nameBoxes = (first: number) =>
    Array.from({ length: 7 }, (_, index) => `${first + index}. Caja ${first + index}`);
  expect(blocks).toEqual([
    [...nameBoxes(1), "Quorvi | Pagina 1 de 3"],
    [...nameBoxes(8), "Quorvi | Pagina 2 de 3"],
    ["Resumen", "Quorvi | Pagina 3 de 3"],
  ]);
  // Every page begins with the name of the import, including the one that holds only the summary.
  expect(pages.map(([title]) => title)).toEqual(Array(3).fill("Importacion de mayo"));
});

const saved = { saved: true, native: false, browserDownload: true };

test("the PDF is saved with the photos of the products that the goods become, and noted in the import's history", async () => {
  const showNotification = vi.fn();
  const inventory = [{ id: "p1", name: "Ventilador", images: [PHOTO] }];
  const shell = { inventory, showNotification };
  saveFile.mockResolvedValue(saved);
  // The fan has no picture of its own here, so its photo has to come from the linked product in
  // the inventory.
  const items = [{ ...fan, imageAsset: "", linkedInventoryProductId: "p1" }];
  await generateImportAgentPdf({ ...may, items }, shell);
  const { blob, filename, mimeType } = saveFile.mock.lastCall?.[0] ?? {};
  expect([filename, mimeType]).toEqual(["imp-2026-0005-agente.pdf", "application/pdf"]);
  expect((await readTexts(blob)).flat()).not.toContain("FOTO NO DISPONIBLE");
  expect(showNotification).toHaveBeenLastCalledWith("PDF para agente generado.");
  expect(await listImportActivity("s1", "may")).toMatchObject([{ type: "agent_quote_generated" }]);

  // Silences the one error that the failing run below logs.
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // A save that resolves with `saved: false` doesn't throw, yet has to be reported as a failure.
  saveFile.mockResolvedValue({ ...saved, saved: false });
  await generateImportAgentPdf(may, shell);
  expect(showNotification).toHaveBeenLastCalledWith("No se pudo generar el PDF para agente.", "error");
  // Forgets the two earlier saves, so that the last expectation is about the empty import alone.
  saveFile.mockClear();
  await generateImportAgentPdf({ ...may, items: [] }, shell);
  const empty = "Agrega al menos un producto antes de generar el PDF.";
  expect(showNotification).toHaveBeenLastCalledWith(empty, "error");
  expect(saveFile).not.toHaveBeenCalled();
});

// The name of the file comes from the code, or from the import's name when there is no code.
// Accents are dropped, and spaces and slashes become hyphens. A code such as "¿?" leaves nothing
// usable, so a general word takes its place.
test.each([
  [{ code: "IMP 2026/07" }, "imp-2026-07-agente.pdf"],
  [{ name: "Año nuevo" }, "ano-nuevo-agente.pdf"],
  [{ code: "¿?" }, "importacion-agente.pdf"],
])("the file of %o is %s", (given, name) => {
  expect(buildImportAgentPdfFileName(given)).toBe(name);
});
