import { expect, test } from "vitest";
import { TableDraft } from "../../draft";
import { ServiceError } from "../../errors";
import { isRecord } from "../../exchange";
import type { PlainRecord } from "../../firestore/values";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import type { VisitorName } from "./accessTable";
import { openFunctions } from "./askFunction";

const recipe = [{ groupId: "bulbs", componentId: "warm", quantity: 1 }];
const imported = { importId: "shipment", importItemId: "coffee", receiptId: "may", variantId: "red", quantity: 1 };

/** A product with one of everything, and the papers with which it came. */
const records: Record<string, PlainRecord> = {
  "inventory/lamp": {
    name: "Lámpara",
    price: 9,
    cost: 5,
    stock: 18,
    images: ["a"],
    barcodes: [{ code: "770", quantity: 2 }],
    variants: [
      { id: "red", name: "Roja", stock: 9, barcodes: [{ code: "771", quantity: 2 }], images: ["b"] },
      { id: "blue", name: "Azul", stock: 9, componentRequirements: recipe },
    ],
    stockLots: [{ id: "may", variantId: "red", quantity: 4, remaining: 4, cost: 5, createdAt: "2026-05-02" }],
    importSources: [imported],
    importReceiptReversals: [{ key: "a", quantity: 1 }],
    addons: [{ id: "bulb", name: "Foco", price: 1 }],
    attributes: [{ id: "a", name: "Alto", value: "9" }],
    supplierIds: ["sol"],
    primarySupplierId: "sol",
    supplierNameSnapshot: "El Sol",
    componentGroupIds: ["bulbs"],
    componentRequirements: recipe,
    stockCounts: { stock: { correction: 1, countedAt: "2026-05-01" } },
    stockChanges: { stock: { since: 1, stock: 18, units: { 2: 1 } } },
    localFirst: { clientMutationId: "a", earlierMutationIds: ["b"] },
  },
  "inventory/bulbs": { inventoryItemType: "component_group", componentItems: [{ id: "warm", stock: 9 }] },
  "supplier_purchases/bought": { items: [{ productId: "lamp", variantId: "red", quantity: 1, replacedCost: 1 }] },
  "imports/shipment": { items: [{ id: "coffee", quantity: 9 }], inventoryTransfer: { importedItemIds: [] } },
};

const { shop, ask } = await openFunctions();
const account = new PlainDocuments(shop, accountDataPath("owner"));
const readPath = (path: string) => path.split("/") as [collection: string, id: string];
for (const [path, record] of Object.entries(records)) account.set(...readPath(path), { storeId: "s1", ...record });

type Question = [functionName: string, request: PlainRecord];

function commit(writes: Record<string, PlainRecord>, ...inventoryDeltas: PlainRecord[]): Question {
  const listed = Object.entries(writes).map(([path, data]) => {
    const [collectionName, id] = readPath(path);
    const isNew = id === "new";
    return { collectionName, id, mode: isNew ? "set" : "update", data: isNew ? { storeId: "s1", ...data } : data };
  });
  return ["inventoryCommitMutation", { idempotencyKey: Object.keys(writes).join(), writes: listed, inventoryDeltas }];
}

const items = [{ productId: "lamp", variantId: "red", quantity: 1, catalogMode: "retail" }];
const SALE = commit(
  { "sales/new": { items } },
  { productId: "lamp", stockDelta: -1, variantDeltas: [{ variantId: "red", delta: -1 }] },
  { productId: "bulbs", stockDelta: -1, componentItemDeltas: [{ componentId: "warm", delta: -1 }] },
);
const QUESTIONS: Question[] = [
  SALE,
  ["catalogCheckoutQuote", { items, delivery: { mode: "pickup" } }],
  ["restaurantStaffCreateOrder", { tableId: "window", idempotencyKey: "a-new-one", items }],
  ["supplierPurchaseCancel", { purchaseId: "bought" }],
  ["importMoveUnits", { productId: "lamp", source: { ...imported, receiptId: "june" }, clientMutationId: "new" }],
  ["importMoveUnits", { productId: "lamp", source: imported, mode: "reversal", clientMutationId: "new" }],
];

/** Gives the value with something wrong in it: each time in another place. */
function* damage(value: unknown, wrong: readonly unknown[], path: string): Iterable<[what: string, damaged: unknown]> {
  for (const other of wrong) yield [`${path}: ${JSON.stringify(other).slice(0, 20)}`, other];
  if (Array.isArray(value)) {
    yield [`${path}: an empty place`, [...value, null]];
    for (const [what, first] of damage(value[0], wrong, `${path}[0]`)) yield [what, [first, ...value.slice(1)]];
  } else if (isRecord(value)) {
    for (const [name, member] of Object.entries(value)) {
      for (const [what, field] of damage(member, wrong, `${path}.${name}`)) yield [what, { ...value, [name]: field }];
    }
  }
}

type Door = (draft: TableDraft, by: VisitorName, path: string, change: PlainRecord) => unknown;

const writeDirectly: Door = (draft, by, path, change) => {
  const visitor = { caller: { uid: by, provider: "anonymous" }, reader: shop } as const;
  new PlainDocuments(draft, accountDataPath("owner"), visitor).update(...readPath(path), change);
};
const sendWithPurchase: Door = (draft, by, path, change) => {
  const [, productId] = readPath(path);
  const purchase = { items: [{ productId, quantity: 1 }] };
  const [name, request] = commit({ "supplier_purchases/new": purchase, [path]: change });
  return ask(draft, name, by, request);
};

/** Returns the questions that fail once somebody got this through. Refusals are answers, except that a sale has to go on. */
async function listFailures(enter: Door, by: VisitorName, path: string, change: PlainRecord): Promise<string[]> {
  const failures: string[] = [];
  const draft = new TableDraft(shop);
  try {
    await enter(draft, by, path, change);
  } catch (error) {
    return error instanceof ServiceError ? [] : [`${error}`];
  }
  for (const question of QUESTIONS) {
    const [name, request] = question;
    await ask(new TableDraft(draft), name, "owner", request).catch((error) => {
      // Whoever may edit products can also run out of them.
      const isAnswer = error instanceof ServiceError && (question !== SALE || by === "storekeeper");
      if (!isAnswer) failures.push(`${name} ${error}`);
    });
  }
  return failures;
}

test("an undamaged shop answers all questions", async () => {
  for (const [name, request] of QUESTIONS) await ask(new TableDraft(shop), name, "owner", request);
});

/** Leaves a record no room for what a sale notes in it. Whoever may edit products can make room again. */
const ALMOST_ALL = "x".repeat(1_046_000);

test.each<{ by: VisitorName; collections: string; doors: Door[]; wrong: unknown[] }>([
  {
    by: "clerk",
    collections: "inventory",
    doors: [writeDirectly, sendWithPurchase],
    wrong: [null, "12", {}, ALMOST_ALL],
  },
  { by: "clerk", collections: "supplier_purchases imports", doors: [sendWithPurchase], wrong: [null, "12", {}] },
  { by: "storekeeper", collections: "inventory", doors: [writeDirectly], wrong: [null, {}] },
])("whatever a $by writes into $collections, the shop goes on", async ({ by, collections, doors, wrong }) => {
  const found: string[] = [];
  for (const [path, record] of Object.entries(records)) {
    if (!collections.includes(readPath(path)[0])) continue;
    for (const [name, value] of Object.entries(record)) {
      for (const [what, damaged] of damage(value, wrong, name)) {
        for (const enter of doors) {
          const failures = await listFailures(enter, by, path, { [name]: damaged });
          if (failures.length > 0) found.push(`${path} ${what}: ${failures}`);
        }
      }
    }
  }
  expect(found).toEqual([]);
});
