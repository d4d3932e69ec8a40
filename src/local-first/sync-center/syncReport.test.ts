/*
 * Checks that the reports for support tell enough to find a problem and nothing about a customer.
 * The first tests try redaction, masking and error kinds on single texts. The later ones send two
 * refused operations through buildSyncCenterItems, as the reports expect their input, and search
 * everything that is written from them.
 */
import { expect, test } from "vitest";
import type { OutboxOperation } from "../outboxTypes";
import { classifySyncErrorCategory, maskReportEmail, maskReportIdentifier, redactReportText } from "./reportRedaction";
import { buildSyncCenterItems } from "./syncCenterItems";
import { buildLocalPendingSyncCsv, buildLocalPendingSyncReport, buildSyncFailureTechnicalReport } from "./syncReport";
import { buildLocalSyncSummaryText } from "./syncReportSummary";

// Pins where redaction ends as well as where it begins: the text after the comma survives, and the
// seven digits of 6015551 aren't taken for a phone.
test.each([
  ["Bearer abc.def-1 refused", "bearer [redacted] refused"],
  ["access_token = abc123", "access_token=[redacted]"],
  ["password: hola, next", "password=[redacted], next"],
  ["password: secret: hola", "password=[redacted]"],
  ["marta@tienda.co llamó al +57 310 555 1234", "[email-redacted] llamó al +[phone-redacted]"],
  ["310-555-1234 y 6015551", "[phone-redacted] y 6015551"],
  ["APP_USR-12-ab", "[mp-token-redacted]"],
])("%s is reported as %s", (text, shown) => expect(redactReportText(text)).toBe(shown));

test("identifiers can be recognised and not read", () => {
  // A long identifier keeps its beginning and its last four characters. The shorter one below
  // would be nearly whole that way, so it keeps one letter.
  expect(maskReportIdentifier("sale-lx2k9a1-abcd1234")).toBe("sale...1234");
  expect(maskReportIdentifier("op-12345678")).toBe("o***");
  expect(maskReportEmail("marta@tienda.co")).toBe("m***@tienda.co");
  // Without a limit of its own, a text is cut to 220 characters.
  expect(redactReportText("x".repeat(500))).toHaveLength(220);
});

// No error at all is "none", while a text that fits no kind is "other".
test.each([
  ["", "none"],
  ["Missing or insufficient permissions", "permission"],
  ["Sin conexión", "network"],
  ["[ING-04] no", "stock"],
  ["resource-exhausted", "capacity"],
  ["remote-conflict", "concurrent-change"],
  ["algo", "other"],
])("an error '%s' is of the kind %s", (error, kind) => expect(classifySyncErrorCategory(error)).toBe(kind));

/**
 * The cast lets the fixture leave out fields that these tests don't need. The change is spread
 * last, so it can replace any default.
 */
const refused = (change: Partial<OutboxOperation>) =>
  ({
    storeId: "store-1",
    operationType: "create",
    status: "failed",
    retryCount: 1,
    createdAtLocal: "2026-09-14T12:00:00Z",
    updatedAtLocal: "2026-09-14T12:00:00Z",
    ...change,
  }) as OutboxOperation;

/**
 * The name and the document are what the search in the written reports must not find.
 */
const customer = { id: "customer-123456", name: "Marta Rojas", document: "52123456" };
/**
 * One operation has an invoice number and the other no number at all. The first error holds
 * quotes, a comma and a line break, to try the CSV.
 */
const operations = [
  refused({
    clientMutationId: "sale-lx2k9a1-abcd1234",
    entityType: "sale",
    entityId: "sale-1",
    lastError: 'no "stock",\nya',
    payload: { sale: { id: "sale-1", invoiceNumber: "1042", clientName: "Marta Rojas", total: 87_500 } },
  }),
  refused({
    clientMutationId: "customer-lx2k9a1-9999",
    entityType: "customer",
    entityId: customer.id,
    lastError: "offline",
    payload: { customer },
  }),
];
/**
 * The reader always answers null, so the reports are built without a diagnostic.
 */
const context = { items: buildSyncCenterItems({ outboxOperations: operations }), readDiagnostic: () => null };

test("no report holds a customer or an amount, and all say which document waits", () => {
  const report = buildLocalPendingSyncReport(context);
  const csv = buildLocalPendingSyncCsv(report);
  const technical = context.items.map((item) => buildSyncFailureTechnicalReport(item, context));
  const written = [JSON.stringify(report), csv, buildLocalSyncSummaryText(report), JSON.stringify(technical)].join(
    "\n",
  );
  // The amount is caught with or without a separator: 87500, 87.500 and 87,500 all match.
  expect(written).not.toMatch(/Marta|Rojas|52123456|87.?500/);
  // Sorted, because the order of the items isn't what is tested. The customer has no document
  // number and is known by its entity type.
  expect(report.items.map(({ reference }) => reference).sort()).toEqual(["1042", "customer"]);
  expect(csv).toContain('"no ""stock"",\nya"');
});

test("the summary says what to do next, also when nothing waits", () => {
  const summary = buildLocalSyncSummaryText(buildLocalPendingSyncReport(context));
  expect(summary).toContain("Fallidos: 2");
  expect(summary).toContain("Reintentar cuando haya conexion estable");
  const empty = buildLocalSyncSummaryText(buildLocalPendingSyncReport({ ...context, items: [] }));
  expect(empty).toContain("Modulos afectados: Sin modulos afectados");
  expect(empty).toContain("No hay pendientes activos.");
});
