import { create } from "zustand";
import type { ShippingStore } from "../quotes/askCarriers";
import type { GuideImage } from "./guideImage";

/**
 * A guide that is turned into a picture while the person goes on working, on whatever page:
 *
 *   pending ──► ready ───┬─► removed once the person has dealt with it, or after a while
 *      └──────► failed ──┘
 */
type GuideShareTask = {
  orderId: string;
  /** The number of the guide. The order may have received another guide since. */
  guideReference: string;
  /** The time in milliseconds. */
  startedAt: number;
} & ({ status: "pending" | "failed" } | { status: "ready"; guide: GuideImage });

type Tasks = Readonly<Record<string, GuideShareTask>>;

const LIFETIME_MS = 900_000;
const MOST_TASKS = 8;

const useTasks = create<Tasks>(() => ({}));

/** The key is that of the store, because a store prepares one guide at a time, on whatever page. */
const getTaskKey = ({ shippingOwnerUid, activeStoreId }: ShippingStore) =>
  `${shippingOwnerUid.trim()}:${activeStoreId}`;

export function useGuideShareTask(store: ShippingStore | undefined): GuideShareTask | undefined {
  return useTasks((tasks) => store && tasks[getTaskKey(store)]);
}

/** Returns the id of the order whose guide is being prepared, or an empty text. */
export function useGuideInPreparation(store: ShippingStore | undefined): string {
  const task = useGuideShareTask(store);
  return task?.status === "pending" ? task.orderId : "";
}

/**
 * Starts to prepare a guide. `prepare` is called at once, since browsers only allow copying then. Does nothing while
 * another guide is being prepared, because the person would get that one instead.
 */
export function startGuideShareTask(
  store: ShippingStore,
  { orderId, guideReference }: Pick<GuideShareTask, "orderId" | "guideReference">,
  prepare: () => Promise<GuideImage>,
): void {
  const key = getTaskKey(store);
  const tasks = useTasks.getState();
  if (tasks[key]?.status === "pending") return;
  const task = { orderId, guideReference, startedAt: Date.now() };
  const finish = (outcome: { status: "failed" } | { status: "ready"; guide: GuideImage }) =>
    useTasks.setState({ [key]: { ...task, ...outcome } });
  useTasks.setState({ ...dropFinished(tasks, task.startedAt), [key]: { ...task, status: "pending" } }, true);
  prepare().then(
    (guide) => finish({ status: "ready", guide }),
    (error: unknown) => {
      console.warn("The guide's picture couldn't be prepared:", error);
      finish({ status: "failed" });
    },
  );
}

export function clearGuideShareTask(store: ShippingStore): void {
  const { [getTaskKey(store)]: task, ...others } = useTasks.getState();
  if (task && task.status !== "pending") useTasks.setState(others, true);
}

/**
 * Removes the finished tasks that are too old or too many. These are pictures of stores that nobody looks at any more.
 */
function dropFinished(tasks: Tasks, now: number): Tasks {
  let count = Object.keys(tasks).length;
  const kept = Object.entries(tasks).filter(([, { status, startedAt }]) => {
    const isDropped = status !== "pending" && (count >= MOST_TASKS || now - startedAt > LIFETIME_MS);
    if (isDropped) count--;
    return !isDropped;
  });
  return Object.fromEntries(kept);
}
