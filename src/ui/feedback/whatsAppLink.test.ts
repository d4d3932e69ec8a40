/*
 * Checks how loosely written numbers become the digits of a chat link, and which of an order's
 * several places for a number wins. The first table feeds the normalizing alone, the second the
 * whole way from an order and a customer list to the link.
 */
import { expect, test } from "vitest";
import { buildWhatsAppChatLink, normalizeWhatsAppNumber } from "./whatsAppLink";

// "0300 1234567" loses its leading zero and gains 57, while "234 5678" has seven digits, one short
// of the minimum.
test.each([
  { written: "300 123 4567", number: "573001234567" },
  { written: "+57 300 123 4567", number: "573001234567" },
  { written: "0057 3001234567", number: "573001234567" },
  { written: "0300 1234567", number: "573001234567" },
  { written: "+34 612 345 678", number: "34612345678" },
  { written: 3001234567, number: "573001234567" },
  { written: "234 5678", number: "" },
  { written: undefined, number: "" },
])("$written is $number", ({ written, number }) => {
  expect(normalizeWhatsAppNumber(written)).toBe(number);
});

/**
 * The id is a number here but text in the orders, so these cases need the comparison as text.
 */
const CUSTOMERS = [{ id: 7, celular: "3007654321" }];

test.each([
  {
    name: "the order's own copy of the customer comes first",
    order: { customerSnapshot: { whatsapp: "", phone: "3001234567" }, phone: "3000000000", customerId: "7" },
    link: "https://wa.me/573001234567",
  },
  { name: "the customer helps out", order: { customerId: "7" }, link: "https://wa.me/573007654321" },
  {
    name: "as does the one named in the copy",
    order: { customerSnapshot: { id: " 7 " } },
    link: "https://wa.me/573007654321",
  },
  { name: "without a number there is no link", order: { customerId: "8", phone: "n/a" }, link: "" },
])("$name", ({ order, link }) => {
  expect(buildWhatsAppChatLink(order, CUSTOMERS)).toBe(link);
});
