/*
 * Checks the rules that the form's helpers and the customer's text keep. The events hold only the
 * fields that a case is about, and `readCateringEvent` fills in the others, so its defaults are
 * part of what is expected. Cases about tomorrow or about days gone by count from the real clock.
 */
import { expect, test } from "vitest";
import { readCateringEvent } from "./cateringEvent";
import {
  createEmptyCateringQuote,
  isCateringOver,
  toCateringQuote,
  toggleAddon,
  toLocalDateTimeInput,
} from "./cateringQuote";
import { writeCateringQuote } from "./sendQuote";

const DAY_MS = 86_400_000;

test("an event is edited at the device's own time; what says nothing has one guest and one dish to choose", () => {
  const event = readCateringEvent({ id: "e1", revision: 2, serviceAt: "2027-03-02T00:30:00.000Z" });
  const quote = toCateringQuote(event);
  expect(new Date(quote.serviceAt).toISOString()).toBe(event.serviceAt);
  expect(quote).toMatchObject({ id: "e1", revision: 2, kind: "catering", serviceMode: "pickup", guestCount: 1 });
  // The record has no items, so `toCateringQuote` puts in a single blank one, as a new form has.
  expect(quote.items).toEqual(createEmptyCateringQuote().items);
  // `Date.parse` gives NaN for this word, which leads to now plus a day. Two minutes of leeway
  // cover the seconds that the field's text may lack.
  const tomorrow = Date.parse(toLocalDateTimeInput("pronto"));
  expect(Math.abs(tomorrow - Date.now() - DAY_MS)).toBeLessThan(120_000);
});

test("a dish has thirty add-ons at most", () => {
  const addonIds = Array.from({ length: 30 }, (_, place) => `a${place}`);
  const item = { productId: "soup", variantId: "", addonIds, quantity: 1 };
  // `toBe` asks for the same object: a full item comes back as it is, not as a copy.
  expect(toggleAddon(item, "a30")).toBe(item);
  // Without a0 there are 29, so a30 fits and makes 30 again.
  expect(toggleAddon(toggleAddon(item, "a0"), "a30").addonIds).toHaveLength(30);
});

test.each([
  { status: "quoted", days: -2, isOver: true },
  { status: "quoted", days: 20, isOver: false },
  { status: "confirmed", days: -2, isOver: false },
  { status: "activated", days: -2, isOver: false },
  { status: "canceled", days: 20, isOver: true },
])("of an event that is $status and $days days away somebody hears no more: $isOver", ({ status, days, isOver }) => {
  const serviceAt = new Date(Date.now() + days * DAY_MS).toISOString();
  expect(isCateringOver(readCateringEvent({ status, serviceAt }))).toBe(isOver);
});

test("the customer reads what each dish costs, and nothing of the kitchen's notes", () => {
  const event = readCateringEvent({
    eventName: "Grado",
    customerName: "Eva",
    serviceMode: "delivery",
    venue: "Calle 1",
    guestCount: 40,
    notes: "Cliente difícil",
    lines: [{ name: "Ajiaco · Aguacate", quantity: 40, unitPrice: 35_400 }],
    total: 1_416_000,
  });
  // The dish's amount is 40 x 35,400 = 1,416,000. Non-breaking spaces are replaced first, so that
  // the expected lines can be written with plain ones.
  expect(writeCateringQuote(event, "El Fogón").replaceAll("\u00a0", " ").split("\n")).toEqual([
    "Cotización - El Fogón",
    "Grado",
    "Para: Eva",
    "Fecha: pendiente",
    "Domicilio: Calle 1",
    "Personas: 40",
    "40 x Ajiaco · Aguacate - $ 1.416.000",
    "Total: $ 1.416.000",
  ]);
});
