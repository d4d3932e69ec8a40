/*
 * Checks who a parcel is said to be managed by, from the store's own courier to a carrier with or
 * without a guide.
 */
import { expect, test } from "vitest";
import { buildShippingRows } from "./shippingSheet";

test.each([
  { what: "the store's own courier", brings: {}, manager: "Comercio" },
  { what: "a carrier whose guide isn't made yet", brings: { carrierName: "TCC" }, manager: "99envios" },
  { what: "a carrier with a guide", brings: { envios99: { guideNumber: "77" } }, manager: "99envios" },
])("a parcel of $what is managed by $manager", ({ brings, manager }) => {
  // The row must also show the amount charged to the customer.
  const sale = { id: "v1", total: 50_000, shipping: { enabled: true, amount: 9_000, ...brings } };
  expect(buildShippingRows([sale])).toMatchObject([{ Gestion: manager, Cobrado_Cliente: 9_000 }]);
});
