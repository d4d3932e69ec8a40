/*
 * Checks how a number somebody wrote down becomes the address of a chat. Normalizing comes first,
 * as both ways to a link rest on it: the one from an order and its customers, and the one from a
 * store's number or link. An empty text stands for nobody to write to.
 */
import { expect, test } from "vitest";
import { buildSafeWhatsAppUrl, buildWhatsAppChatLink, extractWhatsAppPhone, normalizeWhatsAppNumber } from "./whatsApp";

// A leading 00 goes first, then the 0 before a mobile number: 03001234567 becomes 3001234567 and
// gets 57 in front. Seven digits are one too few.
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

const CUSTOMERS = [{ id: 7, celular: "3007654321" }];

// An empty field passes the turn on, and the copy's phone is reached before the order's
// 3000000000. The listed id 7 is compared as text, so "7" finds it.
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
  { name: "a record in place of the id names nobody", order: { customerId: { toString: "" } }, link: "" },
])("$name", ({ order, link }) => {
  expect(buildWhatsAppChatLink(order, CUSTOMERS)).toBe(link);
});

// Twenty digits are cut to 18, which is above the 15 that normalizing accepts, so they come back
// as they are.
test.each([
  { written: "300 123 4567", phone: "573001234567" },
  { written: "+57 300 123 4567", phone: "573001234567" },
  { written: "https://wa.me/573001234567?text=Hola%202026", phone: "573001234567" },
  { written: "wa.me/57 300 123 4567", phone: "573001234567" },
  { written: "https://api.whatsapp.com/send?phone=+573001234567&text=Hola", phone: "573001234567" },
  { written: "https://wa.me/message/K3X77012345678", phone: "" },
  { written: "https://tienda.co/productos/12345678", phone: "" },
  { written: "12345678901234567890", phone: "123456789012345678" },
  { written: "234 567", phone: "" },
  { written: null, phone: "" },
])("buyers who read $written write to «$phone»", ({ written, phone }) => {
  expect(extractWhatsAppPhone(written)).toBe(phone);
});

const SHORT_LINK = "https://wa.me/message/K3X";

// A link with a number in it is rebuilt from that number, which drops its old text=Ya; a short
// link has none and is kept.
test.each([
  {
    request: { baseUrl: "300 123 4567", message: "Hola,\r\nquiero 2" },
    link: "573001234567?text=Hola%2C%0Aquiero%202",
  },
  { request: { baseUrl: "https://wa.me/573001234567?text=Ya", message: "" }, link: "573001234567" },
  { request: { baseUrl: SHORT_LINK, message: "Hola" }, link: "message/K3X?text=Hola" },
  { request: { baseUrl: "300 123 4567", message: "Total: 9", longestMessage: 5 }, link: "573001234567?text=Total" },
])("an order goes to $link", ({ request, link }) => {
  expect(buildSafeWhatsAppUrl(request)).toBe(`https://wa.me/${link}`);
});

// The wa.me link without a path has neither a number nor the two path segments of a short link.
test.each(["", "no tengo", "https://wa.me/?text=Hola", "javascript:alert(1)", "https://tienda.co/x"])(
  "without a number there is nobody to write to: «%s»",
  (baseUrl) => {
    expect(buildSafeWhatsAppUrl({ baseUrl, message: "Quiero 2 panes" })).toBe("");
  },
);
