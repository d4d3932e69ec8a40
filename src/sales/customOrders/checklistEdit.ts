import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { finishChecklist, normalizeMadeToOrderChecklist } from "../../goods/model/madeToOrderChecklist";
import type { MadeToOrderTask } from "../../goods/model/productRecord";

type Tasks = readonly MadeToOrderTask[];

/**
 * The work with its tasks as somebody has written them. The order lists the tasks of its products too, and a product keeps
 * its own: what is written, moved or taken out here reaches them there, where the order's card shows them.
 */
export function applyChecklist(customOrder: Fields, written: Tasks, now: string): Fields {
  const checklist = finishChecklist(written, now);
  const before = normalizeMadeToOrderChecklist(customOrder.checklist);
  return {
    checklist,
    checklistEnabled: checklist.length > 0,
    products: asArray(customOrder.products).map((stored) => {
      const product = toFields(stored);
      const tasks = normalizeMadeToOrderChecklist(product.checklist);
      return tasks.length > 0
        ? { ...product, checklist: followOrder(tasks, toText(product.name), before, checklist) }
        : product;
    }),
  };
}

function followOrder(tasks: Tasks, productName: string, before: Tasks, after: Tasks): MadeToOrderTask[] {
  const find = (list: Tasks, id: string) => list.find((task) => task.id === id);
  const kept = tasks.filter(({ id }) => !find(before, id) || find(after, id));
  const place = ({ id, order }: MadeToOrderTask) => find(after, id)?.order ?? order;
  return kept
    .toSorted((one, other) => place(one) - place(other))
    .map((task, order) => {
      const text = find(after, task.id)?.text;
      const isRewritten = text !== undefined && text !== find(before, task.id)?.text;
      return { ...task, order, text: isRewritten ? withoutName(text, productName) : task.text };
    });
}

/** The order names the product before each of its tasks. */
const withoutName = (text: string, productName: string) =>
  text.startsWith(`${productName}: `) ? text.slice(productName.length + 2).trim() : text;

/** A task is ticked wherever it stands. */
export function tickTask(customOrder: Fields, id: string, done: boolean, now: string): Fields {
  const tick = (tasks: unknown) =>
    normalizeMadeToOrderChecklist(tasks).map((task) =>
      task.id === id ? { ...task, done, completedAt: done ? now : null } : task,
    );
  return {
    checklist: tick(customOrder.checklist),
    products: asArray(customOrder.products)
      .map(toFields)
      .map((product) => ({ ...product, checklist: tick(product.checklist) })),
  };
}
