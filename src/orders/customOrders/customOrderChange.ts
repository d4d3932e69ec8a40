import { type Fields, toFields } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { asArray, firstText, toText } from "../../core/rules/text";

/**
 * What one save changes of the work on an order. Nothing else of it is sent: while a tablet without a network ticks a task,
 * the counter moves the order on.
 */
export interface CustomOrderChange extends PartChange {
  changedAt: string;
  /** The step that whoever made the change saw. */
  statusIdBefore: string;
  /** For each product what changes of its own tasks, in their order. */
  products: PartChange[];
  newHistory: Fields[];
}

/** Of the order as a whole, or of one of its products. */
interface PartChange {
  fields: Fields;
  newTasks: Fields[];
  /** Of each its id, and what is different. */
  changedTasks: Fields[];
  removedTaskIds: string[];
}

/** These are merged by their entries, or written anew with each save. */
const OWN_MANNER = ["checklist", "products", "statusHistory", "updatedAt", "localFirst"];
/** One decision: half of it would leave an order that is finished and being made. */
const STATUS_FIELDS = ["statusId", "statusLabel", "statusColor", "isCompleted", "completedAt", "lastStatusChangedAt"];

export function describeCustomOrderChange(shown: Fields, wanted: Fields, changedAt: string): CustomOrderChange {
  const shownProducts = asArray(shown.products).map(toFields);
  const shownHistory = asArray(shown.statusHistory);
  return {
    ...describePart(shown, wanted),
    changedAt,
    statusIdBefore: firstText(shown.statusId),
    products: asArray(wanted.products).map((product, place) =>
      describePart(shownProducts[place] ?? {}, toFields(product)),
    ),
    newHistory: listUnknown(shownHistory, asArray(wanted.statusHistory)),
  };
}

/** The same on what another copy says of the work by now, also when it holds the change already. */
export function applyCustomOrderChange(stored: Fields, change: CustomOrderChange): Fields {
  const { changedAt, fields, products, newHistory } = change;
  const history = asArray(stored.statusHistory).map(toFields);
  return {
    ...applyPart(stored, isOvertaken(stored, change) ? omitStatus(fields) : fields, change),
    ...(stored.products !== undefined && {
      products: asArray(stored.products).map((product, place) => {
        const ofProduct = products[place];
        return ofProduct ? applyPart(toFields(product), ofProduct.fields, ofProduct) : product;
      }),
    }),
    statusHistory: [...history, ...listUnknown(history, newHistory)],
    updatedAt: toText(stored.updatedAt) > changedAt ? stored.updatedAt : changedAt,
  };
}

/** Somebody else has moved the order on from where it was, and later than this. */
function isOvertaken(stored: Fields, { fields, statusIdBefore, changedAt }: CustomOrderChange): boolean {
  const isElsewhere = ![statusIdBefore, fields.statusId].includes(firstText(stored.statusId));
  return isElsewhere && toText(stored.lastStatusChangedAt) > changedAt;
}

const omitStatus = (fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !STATUS_FIELDS.includes(name)));

const listUnknown = (known: readonly unknown[], entries: readonly unknown[]): Fields[] =>
  entries.filter((entry) => !known.some((other) => hasSameContent(other, entry))).map(toFields);

function describePart(shown: Fields, wanted: Fields): PartChange {
  const shownTasks = new Map(listTasks(shown).map((task) => [task.id, task]));
  const tasks = listTasks(wanted);
  const known = tasks.flatMap((task) => {
    const before = shownTasks.get(task.id);
    return before ? [{ id: task.id, ...pickChanges(before, task) }] : [];
  });
  return {
    fields: pickChanges(shown, wanted),
    newTasks: tasks.filter(({ id }) => !shownTasks.has(id)),
    changedTasks: known.filter((task) => Object.keys(task).length > 1),
    removedTaskIds: [...shownTasks.keys()].filter((id) => !tasks.some((task) => task.id === id)).map(toText),
  };
}

function applyPart(stored: Fields, fields: Fields, { newTasks, changedTasks, removedTaskIds }: PartChange): Fields {
  const changes = new Map(changedTasks.map((task) => [task.id, task]));
  const kept = listTasks(stored)
    .filter(({ id }) => !removedTaskIds.includes(toText(id)))
    .map((task) => ({ ...task, ...changes.get(task.id) }));
  const added = newTasks.filter(({ id }) => !kept.some((task) => task.id === id));
  const hasTasks = stored.checklist !== undefined || added.length > 0;
  return { ...stored, ...fields, ...(hasTasks && { checklist: [...kept, ...added] }) };
}

const listTasks = ({ checklist }: Fields) => asArray(checklist).map(toFields);

function pickChanges(before: Fields, after: Fields): Fields {
  const changed = Object.entries(after).filter(
    ([name, value]) => value !== undefined && !OWN_MANNER.includes(name) && !hasSameContent(value, before[name]),
  );
  return Object.fromEntries(changed);
}
