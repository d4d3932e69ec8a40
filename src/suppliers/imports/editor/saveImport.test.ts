/*
 * Checks which entries the history gets when an import is saved, and in what order, by comparing a
 * normalized record with a changed copy of it.
 */
import { expect, test } from "vitest";
import { type ImportRecordInput, normalizeImportRecord } from "../normalizeImport";
import { describeImportChanges } from "./saveImport";

const lamp = { id: "lamp", name: "Lámpara", quantity: 10, unitPriceUsd: 2 };
const before: ImportRecordInput = {
  id: "may",
  status: "in_transit",
  exchangeRate: { officialTrm: 4_000 },
  items: [lamp],
};

// A change of name alone gives just the general entry. The last case changes the status, the
// number of items, the costs and the rate together, so each adds its own entry after the general
// one.
test.each<{ change: ImportRecordInput; labels: string[] }>([
  { change: { name: "Mayo" }, labels: ["Importación actualizada"] },
  { change: { status: "customs" }, labels: ["Importación actualizada", "Estado cambiado a En aduana"] },
  {
    change: {
      status: "received",
      items: [],
      costs: { serviceCostCop: 5_000 },
      exchangeRate: { officialTrm: 4_100 },
    },
    labels: [
      ...["Importación actualizada", "Estado cambiado a Recibida completa", "Productos actualizados"],
      ...["Costos actualizados", "Tasa efectiva actualizada"],
    ],
  },
])("the history says $labels", ({ change, labels }) => {
  // The change is laid over the normalized record, so fields it doesn't name stay equal and add no
  // entry.
  const previous = normalizeImportRecord(before);
  const said = describeImportChanges(normalizeImportRecord({ ...previous, ...change }), previous);
  expect(said.map(({ label }) => label)).toEqual(labels);
});
