import { readPosition, toFields } from "../../core/rules/cloudValues";
import { drawRandomCharacters } from "../../core/rules/codes";
import { asArray, toText } from "../../core/rules/text";
import type { MadeToOrderTask } from "./productRecord";

/** The steps to make a product, as texts or as tasks. An editor keeps the empty ones while somebody types. */
export function normalizeMadeToOrderChecklist(
  stored: unknown,
  { keepEmpty = false } = {},
): Required<MadeToOrderTask>[] {
  return asArray(stored)
    .map((entry, position) => {
      const { id, text, done, createdAt, completedAt, order } = toFields(entry);
      return {
        id: toText(id).trim() || `task-${position + 1}`,
        text: toText(typeof entry === "string" ? entry : text).trim(),
        done: Boolean(done),
        createdAt: toText(createdAt),
        completedAt: toText(completedAt) || null,
        order: readPosition(order, position),
      };
    })
    .filter(({ text }) => keepEmpty || text)
    .sort((a, b) => a.order - b.order);
}

/** The tasks with an empty one at the end, for somebody to write. */
export function addTask(tasks: readonly MadeToOrderTask[]): MadeToOrderTask[] {
  const id = `task-${Date.now()}-${drawRandomCharacters(6)}`;
  const createdAt = new Date().toISOString();
  return [...tasks, { id, text: "", done: false, createdAt, completedAt: null, order: tasks.length }];
}

/** The tasks as they are saved: without those that have no text. */
export function finishChecklist(typed: readonly MadeToOrderTask[], now: string): Required<MadeToOrderTask>[] {
  const placed = typed.map((task, order) => ({ ...task, order }));
  return normalizeMadeToOrderChecklist(placed).map((task) => ({
    ...task,
    createdAt: task.createdAt || now,
    completedAt: task.done ? task.completedAt || now : null,
  }));
}
