/*
 * Checks how general customers are recognised and merged, how missing values and dates are read,
 * and how the list is sorted. The sorting cases run the merge first and then compare the full sort
 * with the partial one, which must agree.
 */
import { expect, test } from "vitest";
import {
  formatRegisteredValue,
  getRecordTimeMs,
  isGeneralCustomer,
  listFirstCustomers,
  mergeGeneralCustomers,
  sortCustomers,
} from "./customerList";

// The word has to fill the whole id or name apart from spaces and case, so "General Díaz" is an
// ordinary customer.
test.each([
  { customer: { id: "c1", name: "Mostrador", isGeneralCustomer: true }, isGeneral: true },
  { customer: { id: "c1", name: " General " }, isGeneral: true },
  { customer: { id: "general", name: "Cliente de paso" }, isGeneral: true },
  { customer: { id: "c1", name: "General Díaz" }, isGeneral: false },
  { customer: null, isGeneral: false },
])("the customer $customer stands for everybody: $isGeneral", ({ customer, isGeneral }) => {
  expect(isGeneralCustomer(customer)).toBe(isGeneral);
});

test.each([
  { stored: " 0301 ", shown: "0301" },
  { stored: "0000", shown: "Sin registrar" },
  { stored: " ", shown: "Sin registrar" },
  { stored: undefined, shown: "Sin registrar" },
])("a phone or document stored as $stored is shown as $shown", ({ stored, shown }) => {
  expect(formatRegisteredValue(stored)).toBe(shown);
});

// The first date that is filled in decides, even if it can't be read: "ayer" gives 0 and
// `updatedAt` isn't tried.
test.each([
  { record: { createdAt: "1970-01-01T00:00:01Z", updatedAt: "2026-01-01" }, timeMs: 1_000 },
  { record: { date: "1970-01-01T00:00:02Z" }, timeMs: 2_000 },
  { record: { createdAt: "ayer", updatedAt: "2026-01-01" }, timeMs: 0 },
  { record: {}, timeMs: 0 },
])("the record $record began at $timeMs", ({ record, timeMs }) => {
  expect(getRecordTimeMs(record)).toBe(timeMs);
});

// By purchases, Ñato leads with 2, while Ángela and beto tie at 0 and fall back to their names.
test.each([
  { sort: "az", names: "General Ángela beto Ñato" },
  { sort: "recent", names: "General beto Ñato Ángela" },
  { sort: "oldest", names: "General Ángela Ñato beto" },
  { sort: "purchases", names: "General Ñato Ángela beto" },
] as const)("sorted by $sort, all general customers are one entry before $names", ({ sort, names }) => {
  const customers = [
    { id: "n", name: "Ñato", createdAt: "2026-01-02" },
    { id: "g1", name: "general", createdAt: "2020-01-01" },
    { id: "b", name: "beto", createdAt: "2026-01-03" },
    { id: "g2", name: "Mostrador", isGeneralCustomer: true, createdAt: "2026-01-01" },
    { id: "a", name: "Ángela", createdAt: "2026-01-01" },
  ];
  const order = { sort, countPurchases: ({ id }: { id: string }) => (id === "n" ? 2 : 0) };
  const merged = mergeGeneralCustomers(customers, "General");
  const listed = sortCustomers(merged, order);
  expect(listed.map(({ name }) => name).join(" ")).toBe(names);
  // After merging there are four entries, so 9 asks for more than exist, while 1 and 3 make the
  // partial sort drop some.
  for (const count of [1, 3, 9]) expect(listFirstCustomers(merged, order, count)).toEqual(listed.slice(0, count));
  // g2 represents both because it is marked, although g1 is older. The merged ids keep the order
  // of the input.
  expect(listed[0]).toMatchObject({ id: "g2", __crmMergedCustomerIds: ["g1", "g2"] });
  // The merge renames a copy, so the customer passed in keeps its own name.
  expect(customers[3]).toEqual({ id: "g2", name: "Mostrador", isGeneralCustomer: true, createdAt: "2026-01-01" });
});
