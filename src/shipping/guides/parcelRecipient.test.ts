/*
 * Checks how a parcel's label is compared with the sale behind it, and how its city is named. A
 * table row starts from a sale and an unchanged customer, then alters the snapshot, the customer's
 * current record or the saved quote. The label is read after the current customer has been
 * applied, the sale from the order as it was, and the fields that differ are compared with the
 * row's list.
 */
import { readFile } from "node:fs/promises";
import { expect, test } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import type { CustomerRecord } from "../../customers/customerRecord";
import { readMunicipalities } from "../places/municipalities";
import { applyCurrentCustomerToOrder } from "../quotes/orderCustomer";
import { listRecipientChanges, nameRecipientCity, readLabelRecipient, readSoldRecipient } from "./parcelRecipient";

/**
 * The path is relative, so the tests have to run from the folder that holds public/.
 */
const municipalities = readMunicipalities(JSON.parse(await readFile("public/data/municipios-dane.json", "utf8")));

const rosa = { id: "rosa", name: "Rosa Gómez", address: "Calle 10 # 4-32", city: "Medellín", department: "Antioquia" };
const destino = { nombre: "MEDELLIN", codigo: "05001000", departamento: "ANTIOQUIA" };

// A row overrides only what it names. An address on the snapshot comes before its shippingAddress,
// so the row where she already had the parcel address still reports a change.
test.each<{ what: string; sold?: Fields; now?: Partial<CustomerRecord>; quote?: Fields; changes: string[] }>([
  { what: "nothing has changed", changes: [] },
  { what: "the same is written otherwise", now: { name: "ROSA  GOMEZ", address: "calle 10 #4-32" }, changes: [] },
  { what: "she has another address for parcels", now: { shippingAddress: "Carrera 80 # 1-2" }, changes: ["address"] },
  {
    what: "she had that address when she bought",
    sold: { shippingAddress: "Carrera 80 # 1-2" },
    now: { shippingAddress: "Carrera 80 # 1-2" },
    changes: ["address"],
  },
  {
    what: "an older sale has no other address",
    sold: { address: "", shippingAddress: "Calle 10 # 4-32" },
    changes: [],
  },
  { what: "the sale had no address", sold: { address: "" }, changes: ["address"] },
  { what: "she has another name", now: { name: "Pedro Mora" }, changes: ["name"] },
  { what: "somebody typed an address", quote: { destinoAddress: "Calle 1 # 2-3" }, changes: ["address"] },
  {
    what: "the carrier has another city's code",
    quote: { destino: { ...destino, codigo: "76001000" } },
    changes: ["city"],
  },
])("the label and the sale differ in $changes where $what", ({ sold, now, quote, changes }) => {
  // The row's quote is spread last, so its destino replaces the whole default one. The name can
  // then stay MEDELLIN while the code alone moves the parcel.
  const envios99 = { provider: "99envios", quoteId: "7", quoteRequest: { destino, ...quote } };
  const order = { customerName: rosa.name, customerSnapshot: { ...rosa, ...sold }, shipping: { envios99 } };
  const label = readLabelRecipient(applyCurrentCustomerToOrder(order, [{ ...rosa, ...now }]));
  expect(listRecipientChanges(label, readSoldRecipient(order), municipalities)).toEqual(changes);
});

test("the code says which city a carrier goes to, whatever name stands beside it", () => {
  const place = { name: "", address: "", city: "MEDELLIN", department: "ANTIOQUIA", cityCode: "76001000" };
  expect(nameRecipientCity(place, municipalities)).toBe("CALI - VALLE DEL CAUCA");
  expect(nameRecipientCity(place, [])).toBe("MEDELLIN - ANTIOQUIA");
});
