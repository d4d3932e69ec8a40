import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { normalizeMadeToOrderChecklist } from "../../goods/model/madeToOrderChecklist";
import { getAddonKey, getAddonPrice } from "../../goods/model/productAddons";
import type { MadeToOrderTask } from "../../goods/model/productRecord";
import type { CartLine } from "../records/cartLine";
import {
  type CustomOrderStatus,
  getInitialCustomOrderStatus,
  normalizeCustomOrderStatuses,
} from "./customOrderStatuses";

/** What has to be made for an order, and how far it is. */
export interface CustomOrder {
  enabled: true;
  source: "product";
  /** The promised day, in local time; null until somebody has promised one. */
  dueDate: string | null;
  priority: string;
  note: string;
  checklistEnabled: boolean;
  /** The tasks of all products together. */
  checklist: CustomOrderTask[];
  statusId: string;
  statusLabel: string;
  statusColor: string;
  /** The store's steps at the time when the order was made. */
  statuses: CustomOrderStatus[];
  isCompleted: boolean;
  completedAt: string | null;
  hasShipping: boolean;
  paymentMethod: string;
  products: CustomOrderProduct[];
  statusHistory: { statusId: string; statusLabel: string; changedAt: string; source?: string }[];
  createdAt: string;
  updatedAt: string;
  lastStatusChangedAt: string;
}

interface CustomOrderTask extends MadeToOrderTask {
  productId: string;
  productName: string;
}

export interface CustomOrderProduct {
  id: string;
  name: string;
  quantity: number;
  variantName: string;
  checklist: CustomOrderTask[];
  addons: { id: string; name: string; price: number; description: string }[];
}

export interface OrderedGoods {
  items: readonly CartLine[];
  hasShipping: boolean;
  paymentMethod: string;
  now: string;
  /** The store's own steps; without them, the usual three apply. */
  statuses?: unknown;
}

/** The work that a cart gives the shop; null when everything in it is ready. */
export function buildCustomOrderFromItems({
  items,
  hasShipping,
  paymentMethod,
  now,
  statuses,
}: OrderedGoods): CustomOrder | null {
  const lines = items.filter(({ madeToOrder }) => madeToOrder);
  if (lines.length === 0) return null;
  const status = getInitialCustomOrderStatus(statuses);
  const products = lines.map((line, position) => {
    const id = getProductId(line);
    // Tasks are ticked by their ids, so lines of one product in two sizes need different ones.
    const isRepeated = lines.slice(0, position).some((earlier) => getProductId(earlier) === id);
    return buildProduct(line, id && !isRepeated ? id : `${id || "product"}-${position}`, now);
  });
  const checklist = products.flatMap(({ name, checklist: tasks }, position) =>
    tasks.map((task) => ({ ...task, text: `${name}: ${task.text}`, order: position * 100 + task.order })),
  );
  return {
    enabled: true,
    source: "product",
    dueDate: null,
    priority: "normal",
    note: "",
    checklistEnabled: checklist.length > 0,
    checklist,
    statusId: status.id,
    statusLabel: status.label,
    statusColor: status.color,
    statuses: normalizeCustomOrderStatuses(statuses),
    isCompleted: false,
    completedAt: null,
    hasShipping,
    paymentMethod,
    products,
    statusHistory: [{ statusId: status.id, statusLabel: status.label, changedAt: now, source: "created" }],
    createdAt: now,
    updatedAt: now,
    lastStatusChangedAt: now,
  };
}

/** Whether an edited order is no longer work to be done, since nothing that had to be made is left in it. */
export function shouldDropCustomOrderOnEdit(
  order: { customOrder?: unknown },
  nextItems: readonly Pick<CartLine, "madeToOrder">[],
): boolean {
  return toFields(order.customOrder).enabled === true && !nextItems.some(({ madeToOrder }) => madeToOrder);
}

function buildProduct(line: CartLine, taskPrefix: string, now: string): CustomOrderProduct {
  const id = getProductId(line);
  const name = line.name || "Producto por encargo";
  return {
    id,
    name,
    quantity: Number(line.quantity) || 0,
    variantName: line.variantName ?? "",
    checklist: normalizeMadeToOrderChecklist(line.madeToOrderChecklist).map((task, order) => ({
      ...task,
      id: `${taskPrefix}-${task.id}`,
      productId: id,
      productName: name,
      createdAt: task.createdAt || now,
      order,
    })),
    addons: (line.addonsSelected ?? []).map((addon) => ({
      id: getAddonKey(addon),
      name: addon.name,
      price: getAddonPrice(addon),
      description: addon.customDescription ?? "",
    })),
  };
}

function getProductId({ id, productId }: CartLine): string {
  return firstText(id, productId);
}
