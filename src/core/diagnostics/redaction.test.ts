/*
 * Pins down what redaction hides in a text and how it limits the work and the size of the result
 * for huge or circular input.
 */
import { expect, test } from "vitest";
import { redactDiagnosticText, sanitizeDiagnosticContext } from "./redaction";

test.each([
  { text: "clave eyJhbGciOi.eyJzdWIi.c2lnbmF0dXJl vencida", redacted: "clave [redacted-token] vencida" },
  { text: "Escribe a Ana.Torres+caja@tienda.com.co hoy", redacted: "Escribe a [redacted-email] hoy" },
  { text: "Cédula 1020304050, total 25.000", redacted: "Cédula [redacted-number:4050], total 25.000" },
  { text: "sale_1a2b3c4d5e6f7a8b9c0d", redacted: "[redacted-id]" },
  { text: undefined, redacted: "" },
])("$text becomes $redacted", ({ text, redacted }) => {
  expect(redactDiagnosticText(text)).toBe(redacted);
});

test.each(["a.", "eyJ-"])("a long text of «%s» is read quickly", (part) => {
  const start = performance.now();
  // These are 400,000 and 800,000 characters that keep almost matching the address or token
  // pattern. Only the first 5,000 are searched, which keeps the time short.
  redactDiagnosticText(part.repeat(200_000));
  expect(performance.now() - start).toBeLessThan(15_000);
});

test("a record keeps 40 keys, and one that leads everywhere stays small", () => {
  const record: Record<string, unknown> = Object.fromEntries(Array.from({ length: 50 }, (_, key) => [`k${key}`, key]));
  expect(Object.keys(sanitizeDiagnosticContext(record) as object)).toHaveLength(40);
  // Every key now leads back to the record. With 40 keys a level, depth 4 alone would have
  // 2,560,000 values, so the limit on depth isn't enough: the budget of 1,000 values ends the
  // copying.
  for (const key of Object.keys(record)) record[key] = record;
  expect(JSON.stringify(sanitizeDiagnosticContext(record)).length).toBeLessThan(50_000);
});
