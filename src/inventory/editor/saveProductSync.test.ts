// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { mergeMovementAdjustments } from "../movements/movementAdjustments";
import { readInventoryMovementLog } from "../movements/movementLog";
import type { ProductChange } from "../sync/productChange";
import { createInventoryActions } from "../sync/queueProductSync";
import { buildProductForm } from "./openEditor";
import { blankProductForm, type ProductForm } from "./productForm";
import { buildCreation, buildEdit } from "./saveProduct";
import { applyVariantDraft, buildVariantDraft, openVariantDraft, type VariantDraft } from "./variantDraft";

const { session, cloud } = await openTestShop();
const { inventoryOutboxHandlers } = await import("../sync/inventoryOutboxHandlers");
const { queueInventoryProductSync } = createInventoryActions({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show: vi.fn() }),
  sendNow: vi.fn(),
});

const shop = {
  storeId: "s1",
  restaurantMode: false,
  madeToOrderSalesEnabled: true,
  wholesaleSalesEnabled: true,
  inventory: [],
  catalogCategories: [],
  suppliers: [],
};

const readDevice = (id: string) => getLocalDbRecord<InventoryProduct>("inventory", id);
const readCloud = (id: string) => cloud((store) => store.get("inventory", id) as InventoryProduct | undefined);

async function queueAndSend(change: ProductChange): Promise<void> {
  const queued = await queueInventoryProductSync(change);
  const id = queued.queued ? queued.clientMutationId : queued.reason;
  const operation = (await getLocalDbRecord<OutboxOperation>("outbox", id)) ?? expect.fail(id);
  expect(await inventoryOutboxHandlers["product:update"]?.(operation, session)).toHaveProperty("summary");
}

async function create(fields: Partial<ProductForm>): Promise<InventoryProduct> {
  const creation = buildCreation({ ...blankProductForm, name: "Café", price: "1000", cost: "600", ...fields }, shop);
  await queueAndSend(creation);
  return (await readDevice(creation.product.id)) ?? expect.fail("The product isn't on the device");
}

type Edit = Partial<ProductForm> | ((form: ProductForm) => Partial<ProductForm>);

async function edit(opened: InventoryProduct, edited: Edit): Promise<void> {
  const form = buildProductForm(opened, shop);
  const fields = typeof edited === "function" ? edited(form) : edited;
  await queueAndSend(buildEdit({ ...form, ...fields }, opened, { ...shop, inventory: [opened] }));
}

/** Edits the variant with that name, or adds a new one. */
const typeVariant = (name: string, typed: Partial<VariantDraft>) => (form: ProductForm) => {
  const known = form.variants.find((variant) => variant.name === name);
  const draft = known ? openVariantDraft(form, known) : { ...buildVariantDraft(form), name };
  return applyVariantDraft(form, { ...draft, ...typed });
};

interface Meeting {
  made: Partial<ProductForm>;
  sell: (product: InventoryProduct) => ProductPatch;
  edited: Edit;
  result: ProductPatch;
}

const sizes = ["S", "M"].map((name) => ({ id: name, name, stock: 5 }));
const sellTwoSmall = ({ variants = [] }: InventoryProduct) => ({
  stock: 8,
  variants: variants.map((variant) => (variant.id === "S" ? { ...variant, stock: 3 } : variant)),
});
const stocked = (...stocks: number[]) => stocks.map((stock) => expect.objectContaining({ stock }));

test.each<Meeting>([
  {
    made: { stock: "10" },
    sell: () => ({ stock: 8 }),
    edited: { price: "1200", description: "<p>Tostado</p>" },
    result: { stock: 8, price: 1_200, description: "<p>Tostado</p>" },
  },
  { made: { stock: "10" }, sell: () => ({ stock: 8 }), edited: { stock: "15" }, result: { stock: 13 } },
  {
    made: { variants: sizes },
    sell: sellTwoSmall,
    edited: { name: "Camisa" },
    result: { name: "Camisa", stock: 8, variants: stocked(3, 5) },
  },
  {
    made: { variants: sizes },
    sell: sellTwoSmall,
    edited: typeVariant("S", { hasDifferentCost: true, price: "1500" }),
    result: { stock: 8, variants: [expect.objectContaining({ stock: 3, price: 1_500 }), expect.anything()] },
  },
  {
    made: { variants: sizes },
    sell: sellTwoSmall,
    edited: typeVariant("S", { stock: "9" }),
    result: { stock: 12, variants: stocked(7, 5) },
  },
  {
    made: { variants: sizes },
    sell: sellTwoSmall,
    edited: typeVariant("L", { stock: "4" }),
    result: { stock: 12, variants: stocked(3, 5, 4) },
  },
])("an edit of $edited and a sale elsewhere both count: $result", async ({ made, sell, edited, result }) => {
  const opened = await create(made);
  await cloud((store) => store.update("inventory", opened.id, { ...sell(opened) }));
  await edit(opened, edited);
  expect(await readCloud(opened.id)).toMatchObject(result);
  expect(await readDevice(opened.id)).toMatchObject(result);
});

test("a product that isn't made of components any more gets the units and the price that were typed", async () => {
  const componentRequirements = [{ groupId: "kitchen", componentId: "orange", quantity: 1 }];
  const recipe = { componentStockEnabled: true, componentGroupIds: ["kitchen"], componentRequirements };
  const opened = await create({ name: "Jugo", ...recipe });
  await edit(opened, { componentStockEnabled: false, componentGroupIds: [], stock: "3", price: "2000" });
  expect(await readCloud(opened.id)).toMatchObject({ stock: 3, price: 2_000, componentStockEnabled: false });
});

test("a report without a network tells the units of a new product once, and those that an edit brings", async () => {
  const { id } = await create({ stock: "10" });
  const opened = (await readDevice(id)) ?? expect.fail();
  await edit(opened, { stock: "15" });
  const products = [(await readDevice(id)) ?? expect.fail()];
  const told = mergeMovementAdjustments({ logged: readInventoryMovementLog("s1"), products });
  expect(told.filter(({ productId }) => productId === id).map(({ difference }) => difference)).toEqual([5, 10]);
});
