import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText } from "../../core/rules/text";
import { isNotedAsSent } from "../records/orderStatus";
import { buildCustomOrderFromItems, type CustomOrder, type CustomOrderProduct, type OrderedGoods } from "./customOrder";
import { isWorkDone } from "./customOrderState";
import { paymentPendingStatus } from "./customOrderStatuses";

/** What changes of an order with its goods when something is being made for it. */
export function changeOrderedWork(order: { customOrder?: unknown }, goods: OrderedGoods): { customOrder?: Fields } {
  const work = toFields(order.customOrder);
  return work.enabled === true ? { customOrder: followOrderedGoods(work, buildCustomOrderFromItems(goods)) } : {};
}

/**
 * The work on an order whose goods somebody has changed, by what they are now. What stays among them keeps its step, its note
 * and its tasks; what is new brings its own. Undefined once nothing is left to make.
 */
export function followOrderedGoods(work: Fields, ordered: CustomOrder | null): Fields | undefined {
  if (!ordered) return undefined;
  const { products, added, removed, isMoreOfKnown } = matchProducts(work, ordered);
  const checklist = changeChecklist(work, added, removed);
  // Older orders don't say what was to be made.
  const isOver = work.isCompleted === true || work.statusId === paymentPendingStatus.id;
  const isReopened = isOver && (isMoreOfKnown || added.length > 0) && asArray(work.products).length > 0;
  return {
    ...work,
    ...(isReopened && beginAnew(work, ordered)),
    products,
    checklist,
    checklistEnabled: checklist.length > 0,
    updatedAt: ordered.updatedAt,
  };
}

/** What whoever adds goods to finished work has to know, since nobody else hears of them; empty for any other change. */
export function explainFinishedWork(before: Fields, changed: Fields): string {
  const isOver = toFields(changed.customOrder).enabled === true && isWorkDone(changed) && !isNotedAsSent(changed);
  const known = countGoods(before);
  const isMore = [...countGoods(changed)].some(([goods, quantity]) => quantity > (known.get(goods) ?? 0));
  return isOver && isMore ? "Este encargo ya está terminado. Si falta hacer algo, cambia su estado." : "";
}

function countGoods({ items }: Fields): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { productId, id, variantName, quantity } of asArray(items).map(toFields)) {
    const goods = `${firstText(productId, id)}/${firstText(variantName)}`;
    counts.set(goods, (counts.get(goods) ?? 0) + toAmount(quantity));
  }
  return counts;
}

function matchProducts(work: Fields, ordered: CustomOrder) {
  const removed = asArray(work.products).map(toFields);
  const added: CustomOrderProduct[] = [];
  let isMoreOfKnown = false;
  const products = ordered.products.map((product) => {
    const { name, variantName, quantity, addons } = product;
    const place = removed.findIndex(
      (known) =>
        (firstText(known.id) === product.id || firstText(known.name) === name) &&
        firstText(known.variantName) === variantName,
    );
    const known = removed[place];
    if (known) {
      removed.splice(place, 1);
      isMoreOfKnown ||= quantity > toAmount(known.quantity ?? quantity);
      return { ...known, quantity, addons };
    }
    // Another size of the product may have used these tasks' ids before.
    const mark = Date.parse(ordered.createdAt);
    const checklist = product.checklist.map((task) => ({ ...task, id: `${task.id}-${mark}` }));
    added.push({ ...product, checklist });
    return { ...product, checklist };
  });
  return { products, added, removed, isMoreOfKnown };
}

/** The order's list has the tasks of all its products, and some of its own. */
function changeChecklist(work: Fields, added: readonly CustomOrderProduct[], removed: readonly Fields[]): Fields[] {
  const removedIds = removed.flatMap(({ checklist }) => asArray(checklist)).map((task) => toFields(task).id);
  const kept = asArray(work.checklist)
    .map(toFields)
    .filter(({ id }) => !removedIds.includes(id));
  const next = Math.max(-1, ...kept.map(({ order }) => toAmount(order))) + 1;
  const tasks = added.flatMap(({ name, checklist }) =>
    checklist.map((task) => ({ ...task, text: `${name}: ${task.text}` })),
  );
  return [...kept, ...tasks.map((task, place) => ({ ...task, order: next + place }))];
}

/** Sets finished work back to its first step: otherwise nobody would see that there is something new to make. */
function beginAnew(work: Fields, ordered: CustomOrder): Fields {
  const { statusId, statusLabel, statusColor, statusHistory, lastStatusChangedAt } = ordered;
  return {
    statusId,
    statusLabel,
    statusColor,
    isCompleted: false,
    completedAt: null,
    lastStatusChangedAt,
    statusHistory: [...asArray(work.statusHistory), ...statusHistory],
  };
}
