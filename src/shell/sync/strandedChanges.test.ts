import { expect, test } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { describeStrandedChanges, findStrandedChanges, type StrandedChange } from "./strandedChanges";

setAccountDataOwner("ana");
const sale: StrandedChange = { storeId: "s1", status: "pending", entityType: "sale", operationType: "create" };

test.each([
  { what: "a sale of the open store", served: { openId: "s1", otherIds: [] }, isStranded: false },
  {
    what: "a sale of another owner's store with the id of the open one",
    ownerUid: "eva",
    served: { openId: "s1", otherIds: [] },
    isStranded: true,
  },
  { what: "a sale of a store that isn't open", served: { openId: "", otherIds: [] }, isStranded: true },
  { what: "a sale of another owner's store", served: { openId: "s9", otherIds: ["s8"] }, isStranded: true },
  {
    what: "a sale on its way to the owner's other store",
    served: { openId: "s2", otherIds: ["s1"] },
    isStranded: false,
  },
  {
    what: "one that the other store refused",
    status: "conflict",
    served: { openId: "s2", otherIds: ["s1"] },
    isStranded: true,
  },
  {
    what: "one that the device may not send there any more",
    status: "failed",
    served: { openId: "s2", otherIds: ["s1"] },
    isStranded: true,
  },
] as const)("$what is told of here: $isStranded", ({ served, isStranded, ...change }) => {
  const { status = "pending", ownerUid } = { status: undefined, ownerUid: "ana", ...change };
  expect(findStrandedChanges([{ ...sale, status, ownerUid }], served)).toHaveLength(isStranded ? 1 : 0);
});

test.each([
  {
    changes: [sale],
    names: ["La Esquina"],
    text: "1 venta de La Esquina está solo en este dispositivo. Solo sube si esa tienda se abre",
  },
  {
    changes: [sale, sale],
    names: [],
    text: "2 ventas están solo en este dispositivo. Solo suben si esa tienda se abre",
  },
  {
    changes: [
      sale,
      { ...sale, entityType: "customer" } as const,
      { ...sale, storeId: "s2", operationType: "cancel" } as const,
    ],
    names: ["La Esquina", "El Faro"],
    text: "1 venta y 2 cambios de La Esquina y El Faro están solo en este dispositivo. Solo suben si esas tiendas se abren",
  },
])("says “$text …”", ({ changes, names, text }) => {
  const said = describeStrandedChanges(changes, names, (spanishText) => spanishText);
  expect(said).toBe(`${text} aquí otra vez.`);
});
