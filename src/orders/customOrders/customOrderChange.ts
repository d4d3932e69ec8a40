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
  /** The changed tasks of each product, in the order of the products. */
  products: PartChange[];
  newHistory: Fields[];
}

/** The change of the order as a whole, or of one of its products. */
interface PartChange {
  fields: Fields;
  newTasks: Fields[];
  /** Changed fields by the names of their tasks. */
  changedTasks: Record<string, Fields>;
  removedTasks: string[];
}

/** Fields that aren't compared as a whole: some are merged entry by entry, others written anew with each save. */
const OWN_MANNER = ["checklist", "products", "statusHistory", "updatedAt", "localFirst"];
/** These fields change together: half of them would leave an order that is both finished and being made. */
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

/** Applies the change to another copy of the work, which may already contain it. */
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

/** Whether somebody else has meanwhile finished the order, or moved it to another step later than this change. */
function isOvertaken(stored: Fields, { fields, statusIdBefore, changedAt }: CustomOrderChange): boolean {
  const isElsewhere = ![statusIdBefore, fields.statusId].includes(firstText(stored.statusId));
  return isElsewhere && (stored.isCompleted === true || toText(stored.lastStatusChangedAt) > changedAt);
}

const omitStatus = (fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !STATUS_FIELDS.includes(name)));

const listUnknown = (known: readonly unknown[], entries: readonly unknown[]): Fields[] =>
  entries.filter((entry) => !known.some((other) => hasSameContent(other, entry))).map(toFields);

function describePart(shown: Fields, wanted: Fields): PartChange {
  const [before, after] = [nameTasks(shown), nameTasks(wanted)];
  const changed = [...after].flatMap(([name, task]) => {
    const changes = pickChanges(before.get(name) ?? task, task);
    return Object.keys(changes).length > 0 ? [[name, changes]] : [];
  });
  return {
    fields: pickChanges(shown, wanted),
    newTasks: [...after].filter(([name]) => !before.has(name)).map(([, task]) => task),
    changedTasks: Object.fromEntries(changed),
    removedTasks: [...before.keys()].filter((name) => !after.has(name)),
  };
}

function applyPart(stored: Fields, fields: Fields, { newTasks, changedTasks, removedTasks }: PartChange): Fields {
  const held = nameTasks(stored);
  const kept = [...held]
    .filter(([name]) => !removedTasks.includes(name))
    .map(([name, task]) => ({ ...task, ...changedTasks[name] }));
  const added = newTasks.filter(({ id }) => !held.has(toText(id)));
  const hasTasks = stored.checklist !== undefined || added.length > 0;
  return { ...stored, ...fields, ...(hasTasks && { checklist: [...kept, ...added] }) };
}

/** Tasks by their ids. In older orders, two sizes of one product share the same ids. */
function nameTasks({ checklist }: Fields): Map<string, Fields> {
  const tasks = new Map<string, Fields>();
  for (const task of asArray(checklist).map(toFields)) {
    let name = toText(task.id);
    while (tasks.has(name)) name += "+";
    tasks.set(name, task);
  }
  return tasks;
}

function pickChanges(before: Fields, after: Fields): Fields {
  const changed = Object.entries(after).filter(
    ([name, value]) => value !== undefined && !OWN_MANNER.includes(name) && !hasSameContent(value, before[name]),
  );
  return Object.fromEntries(changed);
}
