import type { InventoryProduct } from "../../../../goods/model/productRecord";
import type { Good } from "./notebook";
import { common } from "./week";

/** The quantities of the supplies that something takes, by their ids. */
export type Recipe = Readonly<Record<string, number>>;

/** What the shop makes out of its supplies, or buys ready if it has no recipe. */
export interface Made {
  id: string;
  name: string;
  price: number;
  cost: number;
  recipe?: Recipe;
}

interface Supplies {
  id: string;
  name: string;
  parts: readonly { id: string; name: string; stock: number }[];
}

/** Lists the supplies, which are one product with its components, and what is made of them: at once, or to order. */
export function fillShelf(
  { id, name, parts }: Supplies,
  ready: readonly Made[],
  madeToOrder: readonly Made[],
): InventoryProduct[] {
  const require = (recipe: Recipe) =>
    Object.entries(recipe).map(([componentId, quantity]) => {
      return { groupId: id, componentGroupId: id, componentId, quantity };
    });
  return [
    {
      ...common,
      id,
      name,
      inventoryItemType: "component_group",
      stock: parts.reduce((total, { stock }) => total + stock, 0),
      componentItems: parts.map((part) => ({ id: part.id, name: part.name, stock: part.stock })),
    },
    ...[...ready, ...madeToOrder].map(({ recipe, ...product }) => ({
      ...common,
      ...product,
      stock: 0,
      madeToOrder: madeToOrder.some((made) => made.id === product.id),
      ...(recipe && { componentStockEnabled: true, componentRequirements: require(recipe) }),
    })),
  ];
}

/** Returns it as the notebook has it, with what it takes out of these supplies. */
export function toGood(suppliesId: string, { id, price, cost, recipe = {} }: Made): Good {
  const takes = Object.entries(recipe).map(([part, quantity]) => [`${suppliesId}/${part}`, quantity]);
  return { unit: { productId: id }, price, cost, takes: Object.fromEntries(takes) };
}
