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
        ...["ALERGIA: Sin lácteos", "Grande", "Aguacate, Crema", "Asiento: Silla 1", "Curso: Plato fuerte"],
        ...["Estación: Cocina", "Nota: Bien caliente", `Motivo: ${"a".repeat(180)}`],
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

const ajiaco = { name: "Ajiaco", quantity: 2 };
test.each([
  {
    change: { lineId: "line-1", previousQuantity: 1, nextQuantity: 2 },
    says: [{ ...ajiaco, details: expect.arrayContaining(["CAMBIO: eran 1"]) }],
  },
  {
    change: { lineId: "line-1", previousQuantity: 2, nextQuantity: 2 },
    says: [{ ...ajiaco, details: expect.arrayContaining(["CAMBIO"]) }],
  },
  {
    change: { lineId: "line-9", previousQuantity: 3, nextQuantity: 0 },
    says: [{ name: "YA NO VA: Torta", quantity: 3 }, ajiaco],
  },
])("a change's ticket says what changed: $change", ({ change, says }) => {
  const changed = readRestaurantOrder({ ...stored, lastCorrection: { ...change, productName: "Torta" } }, stations);
  const { sections } = buildKitchenTicketPrintJob({ order: changed, stations, printType: "change" });
  expect(sections).toMatchObject([{ items: says }]);
});
