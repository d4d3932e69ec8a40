/*
 * Plays out random additions and removals by two people and checks that the lists they end up with
 * contain what was added and not removed. A person's changes wait in a queue until that person
 * meets the cloud, where they are rebased one after another onto the product found there. Beside
 * this runs a plain record of the expected ids, which the final product has to match. The seeds
 * make the course of a run repeatable.
 */
import { expect, test } from "vitest";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import type { ComponentRequirement, InventoryProduct } from "../../goods/model/productRecord";
import { buildProductForm } from "../editor/openEditor";
import type { ProductForm } from "../editor/productForm";
import { buildEdit } from "../editor/saveProduct";
import { type ProductEdit, rebaseProductEdit } from "./productChange";

/** Two people fill in the same product's form, and each change reaches the cloud late. */

const supplies = Array.from({ length: 40 }, (_, place) => ({ id: `item-${place}`, name: `Insumo ${place}`, stock: 9 }));
/**
 * The cake draws its components from here through `componentGroupIds`, so the requirements added
 * to it name supplies that exist.
 */
const kitchen: InventoryProduct = { id: "kitchen", storeId: "s1", name: "Cocina", componentItems: supplies };
const cake: InventoryProduct = {
  id: "cake",
  storeId: "s1",
  name: "Torta",
  madeToOrder: true,
  componentStockEnabled: true,
  componentGroupIds: [kitchen.id],
};

/**
 * Covers the entries of all four lists. A component requirement is known by its `componentId`, the
 * others by their `id`.
 */
type Item = Partial<ComponentRequirement> & { id?: string };

/** An entry of each list of the form to which people add. */
const lists: { [Name in keyof ProductForm]?: (id: string) => Item } = {
  addons: (id) => ({ id, name: id }),
  attributes: (id) => ({ id, name: id, value: "sí" }),
  madeToOrderChecklist: (id) => ({ id, text: id }) as Item,
  componentRequirements: (id) => ({ groupId: kitchen.id, componentId: id, quantity: 1 }),
};

/**
 * A product without the list counts as having an empty one.
 */
const listIds = (product: object, name: string): string[] =>
  ((Reflect.get(product, name) ?? []) as Item[]).map(({ id, componentId }) => componentId ?? id ?? "");

class Person {
  private readonly unsent: ProductEdit[] = [];
  constructor(private product: InventoryProduct) {}

  /**
   * The edit is built against the product as this person sees it and then becomes what they see. A
   * second change made before an exchange therefore has the first one in its baseline.
   */
  fillIn(name: keyof ProductForm, change: (items: readonly Item[]) => Item[]): void {
    const shop = { restaurantMode: false, madeToOrderSalesEnabled: true, wholesaleSalesEnabled: false };
    const store = { ...shop, storeId: "s1", inventory: [this.product, kitchen], catalogCategories: [], suppliers: [] };
    const form = buildProductForm(this.product, store);
    const typed = { ...form, attributesEnabled: true, [name]: change((form[name] ?? []) as Item[]) };
    const edit = buildEdit(typed, this.product, store);
    this.unsent.push(edit);
    this.product = edit.product;
  }

  /** Gives the product as the cloud has it afterwards. */
  exchange(cloud: InventoryProduct): InventoryProduct {
    // The copy keeps `Object.assign` from writing into the cloud's object, which at the start is
    // the shared `cake` constant.
    this.product = { ...cloud };
    // `splice(0)` empties the queue while handing over its edits, so none is sent twice. Each edit
    // is rebased onto the result of the one before, in the order in which they were made.
    for (const edit of this.unsent.splice(0)) Object.assign(this.product, rebaseProductEdit(this.product, edit));
    return this.product;
  }

  listIds = (name: string) => listIds(this.product, name);
}

test.each([1, 2, 3, 4])("what either of them adds to a list stays, and what one removes is gone: %i", (seed) => {
  const choose = new SeededChoice(seed);
  const people = [new Person(cake), new Person(cake)];
  const expected = new Map(Object.keys(lists).map((name) => [name, new Set<string>()]));
  let cloud = cake;
  // Each step has its own id, so a removed entry is never added again. There are as many steps as
  // supplies, which makes every id valid as a component too.
  for (let step = 0; step < supplies.length; step++) {
    const person = choose.of(people);
    const name = choose.of(Object.keys(lists) as (keyof typeof lists)[]);
    // What the person sees may be out of date: it can lack the other's additions and still show
    // what the other has removed.
    const [id, shown] = [`item-${step}`, person.listIds(name)];
    if (shown.length > 0 && choose.number(4) === 0) {
      const removed = choose.of(shown);
      person.fillIn(name, (items) => items.filter((item) => (item.componentId ?? item.id) !== removed));
      expected.get(name)?.delete(removed);
    } else {
      person.fillIn(name, (items) => [...items, lists[name]?.(id) ?? {}]);
      expected.get(name)?.add(id);
    }
    if (choose.number(3) === 0) cloud = choose.of(people).exchange(cloud);
  }
  // The first round delivers all waiting edits. In the second nothing is left to send, and both
  // people just take over the finished product.
  for (const person of [...people, ...people]) cloud = person.exchange(cloud);
  // Both sides are sorted, because the order of the entries depends on whose edits arrived first.
  for (const [name, ids] of expected) expect(listIds(cloud, name).toSorted(), name).toEqual([...ids].toSorted());
});
