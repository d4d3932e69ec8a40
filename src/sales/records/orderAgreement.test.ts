import { expect, test } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import { findOrderDeliveryAddress, readdressAnswers, readOrderAgreement } from "./orderAgreement";

test.each<{ order: Fields; address: string }>([
  {
    order: { formAnswers: { direccion: " ", entrega: "Calle 1" }, shipping: { address: "Calle 2" } },
    address: "Calle 1",
  },
  { order: { formAnswers: { fecha_de_entrega: "5 de mayo" }, shipping: { address: "Calle 2" } }, address: "Calle 2" },
  { order: { formAnswers: { dirección_de_correo: "a@b.co", dirección: "Calle 4" } }, address: "Calle 4" },
  { order: { formAnswers: { dirección_de_factura: "Calle 5", dirección_de_entrega: "Calle 4" } }, address: "Calle 4" },
  { order: { formAnswers: { quien_recibe_la_entrega: "Rosa", dirección: "Calle 4" } }, address: "Calle 4" },
  { order: { formAnswers: { lugar_de_entrega: "Parque El Virrey" }, address: "Calle 5" }, address: "Parque El Virrey" },
  {
    order: { formAnswers: { entrega: "Mañana", forma_de_entrega: "A domicilio" }, address: "Calle 5" },
    address: "Calle 5",
  },
  { order: { formAnswers: { indicaciones_de_entrega: "Dejar en portería" }, address: "Calle 5" }, address: "Calle 5" },
  { order: { formAnswers: { complemento_de_la_dirección: "Torre 3" }, address: "Calle 5" }, address: "Calle 5" },
  { order: { customerSnapshot: { address: "" }, deliveryAddress: " Calle 3 " }, address: "Calle 3" },
])("$order goes to $address", ({ order, address }) => {
  expect(findOrderDeliveryAddress(order)).toBe(address);
});

/** Natalia lives in Calle 45, and sends flowers to her mother. */
const gift = {
  customerSnapshot: { name: "Natalia", address: "Calle 45" },
  formAnswers: [
    { id: "a1", label: "Dirección de entrega", value: "Calle 127" },
    { id: "a2", label: "Dirección de facturación", value: "Calle 45" },
  ],
  shipping: { enabled: true, amount: 8_000, envios99: null, quoteSnapshot: null },
};

test.each<{ what: string; order: Fields; deliveryAddress: string }>([
  { what: "the store brings", order: gift, deliveryAddress: "Calle 127" },
  { what: "a carrier brings", order: { ...gift, shipping: { envios99: { quoteId: "q" } } }, deliveryAddress: "" },
  { what: "its buyer fetches", order: { ...gift, shipping: { enabled: false } }, deliveryAddress: "" },
  {
    what: "its buyer fetches and pays then",
    order: { ...gift, deliveryMode: "pickup", paymentMethod: "Contra entrega" },
    deliveryAddress: "",
  },
])("of a gift that $what, the courier reads '$deliveryAddress'", ({ order, deliveryAddress }) => {
  expect(readOrderAgreement(order)).toMatchObject({ customerName: "Natalia", deliveryAddress });
});

test("a gift goes to the address that somebody has typed since", () => {
  const order = { ...gift, ...readdressAnswers(gift, "Carrera 7") };
  expect(readOrderAgreement(order).deliveryAddress).toBe("Carrera 7");
  expect(order.formAnswers[1]).toEqual(gift.formAnswers[1]);
  expect(readdressAnswers({ formAnswers: { sabor: "Coco" } }, "Carrera 7")).toEqual({});
});

test("whoever makes the order and whoever brings it read what was noted at the till, and what was added since", () => {
  const readNotes = (orderNote: string, note: string) =>
    readOrderAgreement({ orderNote, customOrder: { enabled: true, note } }).notes;
  expect(readNotes("Para Diana", "")).toBe("Para Diana");
  expect(readNotes("Para Diana", " CAMBIO: para Sofía ")).toBe("Para Diana\nCAMBIO: para Sofía");
  expect(readNotes("Para Diana", "Para Diana")).toBe("Para Diana");
});

test("nobody collects the rest of an order that was called off", () => {
  const advance = { enabled: true, amount: 60_000, remainingAmount: 40_000 };
  const readBalance = (status: string) =>
    readOrderAgreement({ status, customOrder: { enabled: true }, madeToOrderDownPayment: advance }).balanceDue;
  expect(["pending", "canceled"].map(readBalance)).toEqual([40_000, 0]);
});
