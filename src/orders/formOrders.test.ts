import { expect, test } from "vitest";
import type { Fields } from "../core/rules/cloudValues";
import { getOrderFormAnswers } from "../sales/records/formAnswers";
import {
  buildFormAnswersText,
  getOrderFormContactRows,
  isPublicFormOrder,
  listOpenCustomOrderContacts,
} from "./formOrders";

test.each<{ what: string; order: Fields; rows: string[] }>([
  {
    what: "a list, with what was left empty",
    order: { formAnswers: [{ id: "color", title: " Color ", value: "" }, { value: ["Rojo", " ", "Azul "] }, {}] },
    rows: ["color|Color|", "field-1|Campo 2|Rojo, Azul", "field-2|Campo 3|"],
  },
  {
    what: "the ids of the questions, without what was left empty",
    order: { publicFormSnapshot: { answers: { "tipo_de-entrega": "Hoy", teléfono_fijo: "601", nota: " " } } },
    rows: ["tipo_de-entrega|Tipo De Entrega|Hoy", "teléfono_fijo|Teléfono Fijo|601"],
  },
  { what: "its work", order: { customOrder: { formAnswers: { sabor: "Coco" } } }, rows: ["sabor|Sabor|Coco"] },
  { what: "nothing", order: {}, rows: [] },
])("answers are read from $what", ({ order, rows }) => {
  expect(getOrderFormAnswers(order).map(({ id, label, value }) => `${id}|${label}|${value}`)).toEqual(rows);
});

test("what the order knows of its buyer isn't repeated among the answers", () => {
  const order = {
    orderNumber: 125,
    customerPhone: "300",
    customerSnapshot: { name: "Eva", phone: "311" },
    formAnswers: [
      { id: "PHONE", label: "Celular", value: "322" },
      { id: "city", label: "Ciudad", value: "Cali" },
      { id: "sabor", label: "Sabor", value: "Coco" },
      { id: "Sabor", label: "Otro sabor", value: "Mora" },
    ],
  };
  expect(getOrderFormContactRows(order).map(({ id }) => id)).toEqual(["name", "phone", "city", "sabor"]);
  expect(buildFormAnswersText(order)).toBe(
    "Respuesta de formulario #125\nNombre: Eva\nTeléfono: 300\nCiudad: Cali\nSabor: Coco",
  );
  expect(buildFormAnswersText({})).toBe("Respuesta de formulario");
});

test("whoever waits for something that is being made can be called and found", () => {
  const customOrder = { enabled: true };
  const customers = [{ id: "eva", name: "Eva", phone: "300", address: "Calle 1" }];
  const formAnswers = [{ label: "Dirección de entrega", value: "Calle 9" }];
  const orders = [
    { id: "answered", orderNumber: "Q-1", customerId: " eva ", customOrder, formAnswers },
    { id: "known", customerId: "eva", customerSnapshot: { name: "Eva Ruiz", address: "" }, customOrder },
    { id: "unknown", customOrder },
    { id: "finished", customerId: "eva", customOrder: { ...customOrder, isCompleted: true } },
    { id: "ready goods", customerId: "eva" },
  ];
  const [answered, known, unknown] = orders;
  expect(listOpenCustomOrderContacts(orders, customers)).toEqual([
    { id: "answered", orderNumber: "Q-1", name: "Eva", phone: "300", address: "Calle 9", order: answered },
    { id: "known", orderNumber: "", name: "Eva Ruiz", phone: "300", address: "Calle 1", order: known },
    { id: "unknown", orderNumber: "", name: "Cliente", phone: "", address: "", order: unknown },
  ]);
});

test.each<{ order: Fields; isForm: boolean }>([
  { order: { publicFormId: "f1" }, isForm: true },
  { order: { sourceType: "public_customer_form" }, isForm: true },
  { order: { formAnswers: [] }, isForm: true },
  { order: { source: "pos", status: "pending" }, isForm: false },
])("$order comes from the form: $isForm", ({ order, isForm }) => {
  expect(isPublicFormOrder(order)).toBe(isForm);
});
