import { expect, test } from "vitest";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { normalizeKitchenStations } from "./stations";
import { buildKitchenTicketPrintJob } from "./stationTicket";

const stations = normalizeKitchenStations([
  { id: "kitchen", label: "Cocina", paperSize: "58mm", printerLabel: "Fogón" },
  { id: "bar", label: "Bar", printEnabled: false },
]);

const stored = {
  id: "o1",
  restaurantSource: "table",
  tableLabel: "Terraza 3",
  items: [
    {
      name: "Ajiaco",
      quantity: 2,
      variantName: "Grande",
      addonNames: ["Aguacate", "Crema"],
      comboDishes: ["1 × Jugo"],
      allergyNote: "Sin lácteos",
      kitchen: { stationId: "kitchen", seatLabel: "Silla 1", note: "Bien caliente" },
    },
    { name: "Lulada", kitchen: { stationId: "bar", courseId: "drink" } },
  ],
};
const order = readRestaurantOrder(stored, stations);
const settings = { receiptPaperSize: "80mm", receiptPrinterLabel: "Caja", receiptFooterText: "Gracias" };

test("a station's ticket says what to prepare, for whom and how, on the station's own paper", () => {
  const job = buildKitchenTicketPrintJob({
    order: { ...order, declaredAllergens: ["maní", "leche"] },
    stations,
    stationId: "kitchen",
    settings,
    reason: ` ${"a".repeat(200)}`,
  });
  expect(job).toMatchObject({
    printerTarget: "Fogón",
    settings: { paperSize: "58mm", showLogo: false, showAddress: false, showPaymentMethod: false, footerText: "" },
  });
  const [section] = job.sections;
  expect(section).toMatchObject({
    title: "Comanda · Cocina",
    customerName: "Terraza 3 · Alergia declarada: maní, leche",
    hideTotals: true,
  });
  expect(section?.items).toEqual([
    {
      name: "Ajiaco",
      quantity: 2,
      quantityLabel: "2 ×",
      lineTotal: 0,
      hideAmount: true,
      details: [
        ...["ALERGIA: Sin lácteos", "Grande", "Cada uno incluye: 1 × Jugo", "Aguacate, Crema"],
        ...[
          "Asiento: Silla 1",
          "Curso: Plato fuerte",
          "Estación: Cocina",
          "Nota: Bien caliente",
          `Motivo: ${"a".repeat(180)}`,
        ],
      ],
    },
  ]);
});

test("the whole order's ticket leaves out what no station prints, on the store's paper", () => {
  const {
    sections,
    settings: paper,
    printerTarget,
  } = buildKitchenTicketPrintJob({ order, stations, settings, printType: "reprint" });
  expect(sections[0]).toMatchObject({ title: "REIMPRESIÓN", items: [{ name: "Ajiaco" }] });
  expect([paper.paperSize, printerTarget]).toEqual(["80mm", "Caja"]);
});

test.each([
  { stationId: "bar", failure: "La impresión está desactivada para esta estación." },
  { stationId: "kitchen", lineIndexes: [1], failure: "Esta estación no tiene artículos para imprimir." },
])("nothing to print at $stationId: $failure", ({ failure, ...ticket }) => {
  expect(() => buildKitchenTicketPrintJob({ order, stations, ...ticket })).toThrow(failure);
});

test.each([
  [{ restaurantSource: "pickup" }, "Recoger · Destinatario"],
  [{ restaurantSource: "delivery", customerName: " Laura " }, "Domicilio · Laura"],
  [{ tableLabel: "", tableNumber: "4" }, "Mesa 4"],
])("%j is for %s", (details, receiver) => {
  const other = readRestaurantOrder({ ...stored, ...details }, stations);
  expect(buildKitchenTicketPrintJob({ order: other, stations }).sections[0]?.customerName).toBe(receiver);
});

test("what counts for the whole order stands above the dishes on each station's ticket", () => {
  const noted = readRestaurantOrder({ ...stored, orderNote: "Alergia: nuez\nCubiertos: 4" }, stations);
  for (const stationId of ["all", "kitchen"]) {
    const { sections } = buildKitchenTicketPrintJob({ order: noted, stations, stationId });
    expect(sections[0]?.notes).toEqual(["Nota: Alergia: nuez", "Cubiertos: 4"]);
  }
});

test("a delivery's ticket says where it goes, since whoever brings it may have nothing else", () => {
  const restaurantDelivery = { address: "Calle 60 # 13-20", addressReference: "Portería azul", phone: "300 123 4567" };
  const sent = { ...stored, restaurantSource: "delivery", restaurantDelivery };
  const { sections } = buildKitchenTicketPrintJob({ order: readRestaurantOrder(sent, stations), stations });
  expect(sections[0]?.notes).toEqual(["Entregar en: Calle 60 # 13-20 · Portería azul", "Teléfono: 300 123 4567"]);
});

const change = { lineId: "line-1", productName: "Ajiaco", previousQuantity: 2, nextQuantity: 2, reason: "Sin sal" };
const removal = { lineId: "line-9", productName: "Torta", previousQuantity: 3, nextQuantity: 0, reason: "Se acabó" };

test.each([
  {
    changes: { corrections: [{ ...removal, productName: "Flan" }, removal, { ...change, previousQuantity: 1 }] },
    notes: ["Ya no va: 3 × Flan · Se acabó", "Ya no va: 3 × Torta · Se acabó", "Cambio: 2 × Ajiaco, eran 1 · Sin sal"],
    mark: "CAMBIO: eran 1",
  },
  { changes: { corrections: [change] }, notes: ["Cambio · Sin sal"], mark: "CAMBIO" },
  // Orders from before the list.
  { changes: { lastCorrection: removal }, notes: ["Ya no va: 3 × Torta · Se acabó"], mark: "ALERGIA: Sin lácteos" },
])("a change's ticket says all that has changed since the first: $notes", ({ changes, notes, mark }) => {
  const changed = readRestaurantOrder({ ...stored, ...changes }, stations);
  const [section] = buildKitchenTicketPrintJob({ order: changed, stations, printType: "change" }).sections;
  expect(section).toMatchObject({ notes, items: [{ name: "Ajiaco", quantity: 2 }] });
  expect(section?.items?.[0]?.details?.[0]).toBe(mark);
  expect(buildKitchenTicketPrintJob({ order: changed, stations }).sections[0]?.notes).toEqual([]);
});

test.each([
  { reason: "Se acabó", told: [] },
  { reason: "Urge", told: ["Motivo: Urge"] },
])("why a change is printed stands beside none of the dishes that stay: $reason", ({ reason, told }) => {
  const changed = readRestaurantOrder({ ...stored, corrections: [removal] }, stations);
  const [section] = buildKitchenTicketPrintJob({ order: changed, stations, printType: "change", reason }).sections;
  expect(section?.notes).toEqual(["Ya no va: 3 × Torta · Se acabó", ...told]);
  expect(section?.items?.[0]?.details?.join()).not.toContain("Motivo");
});
