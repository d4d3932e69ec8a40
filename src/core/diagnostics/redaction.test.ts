import { expect, test } from "vitest";
import { redactDiagnosticText } from "./redaction";

test.each([
  { text: "clave eyJhbGciOi.eyJzdWIi.c2lnbmF0dXJl vencida", redacted: "clave [redacted-token] vencida" },
  { text: "Escribe a Ana.Torres+caja@tienda.com.co hoy", redacted: "Escribe a [redacted-email] hoy" },
  { text: "Cédula 1020304050, total 25.000", redacted: "Cédula [redacted-number:4050], total 25.000" },
  { text: "sale_1a2b3c4d5e6f7a8b9c0d", redacted: "[redacted-id]" },
  { text: undefined, redacted: "undefined" },
])("$text becomes $redacted", ({ text, redacted }) => {
  expect(redactDiagnosticText(text)).toBe(redacted);
});

test("a long text without blanks is read quickly", () => {
  const start = performance.now();
  expect(redactDiagnosticText("a.".repeat(200_000))).toHaveLength(600);
  expect(performance.now() - start).toBeLessThan(500);
});
