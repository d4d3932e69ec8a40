/*
 * Checks which addresses count as a return from Mercado Pago, and how their query becomes a status
 * and a key.
 */
import { expect, test } from "vitest";
import { parseMercadoPagoOAuthReturn } from "./mercadoPagoReturn";

const address = "https://quorvi-local.localhost/integrations/mercadopago/complete";

// "no%20<b>" decodes to "no <b>" and is stripped to "nob". Another scheme, host or path gives
// null, as does an empty address.
test.each([
  { from: `${address}?oauth=success&attempt=a-1`, found: { status: "success", completionKey: "success:a-1:none" } },
  { from: `${address}?reason=no%20<b>`, found: { status: "error", completionKey: "error:without-attempt:nob" } },
  {
    from: `${address.replace("quorvi-local", "quorvi")}?oauth=success`,
    found: { status: "success", completionKey: "success:without-attempt:none" },
  },
  { from: address.replace("https", "http"), found: null },
  { from: address.replace("quorvi-local", "evil"), found: null },
  { from: `${address}/more`, found: null },
  { from: "", found: null },
])("$from", ({ from, found }) => {
  expect(parseMercadoPagoOAuthReturn(from)).toEqual(found);
});
