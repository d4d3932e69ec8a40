import { toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import { isVoid } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { mapWithConcurrency } from "../../../core/runtime/mapWithConcurrency";
import { RESTORE_RESOURCES_EVENT } from "../../../core/runtime/transientResources";
import {
  getEnvios99GuideNumber,
  hasEnvios99GuideCreated,
  isEnvios99GuideJobPending,
} from "../../../sales/parcel/envios99Guide";
import { showGuideInPanel } from "../quotes/shippingPanelState";
import type { ShippingDesk } from "../shippingDesk";
import { announceGuideCompleted } from "./announceGuideCompleted";
import { applyOrderShippingUpdate } from "./applyOrderShippingUpdate";
import { readGuideStatus } from "./sendGuideRequest";
import {
  isGuideRequestCandidate,
  listOpenGuideRequests,
  type OpenGuideRequest,
  readAttempt,
} from "./unfinishedGuideRequests";

/** The carrier mostly takes some seconds, sometimes minutes. After the last one only a change asks again. */
const guideStatusRefreshDelaysMs: readonly number[] = [4_000, 7_000, 12_000, 20_000, 30_000, 45_000];

const CALLS_AT_ONCE = 4;

/** Asks how far the guides are that carriers are making, and tells of those that are done. Gives what ends it. */
export function followGuideStatuses(desk: ShippingDesk): () => void {
  const refresh = createRefresh(desk);
  const schedule = createSchedule(refresh);
  let seen: FollowedPage = { orders: [], isOnline: false };
  let generating: readonly OpenGuideRequest[] = [];
  const look = () => {
    const before = { ...seen, generating };
    seen = readPage(desk);
    const { orders, isOnline } = seen;
    const isSameNetwork = isOnline === before.isOnline;
    if (orders === before.orders && isSameNetwork) return;
    generating = listGeneratingOrders(orders);
    announceFinished(
      desk,
      before.generating.map(({ order }) => order.id),
      orders,
    );
    forgetSettledFailure(desk);

    const isSameSet = getSignature(generating) === getSignature(before.generating);
    if (isSameSet && isSameNetwork) return;
    schedule.stop();
    if (generating.length === 0 || !isOnline) return;
    if (!isSameSet) void refresh();
    schedule.start();
  };

  const stopLooking = desk.shell.subscribe(look);
  window.addEventListener(RESTORE_RESOURCES_EVENT, refresh);
  look();
  return () => {
    stopLooking();
    schedule.stop();
    window.removeEventListener(RESTORE_RESOURCES_EVENT, refresh);
  };
}

/** Tells these requests from others. Another attempt for an order is another guide. */
const getSignature = (requests: readonly OpenGuideRequest[]) =>
  requests
    .map(({ order, shipment }) => `${order.id}:${readAttempt(shipment)}`)
    .sort()
    .join("|");

/** Calls `run` after each of the delays, the next of which begins when it is done. */
function createSchedule(run: () => Promise<void>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = ([delay, ...later]: readonly number[]) => {
    if (delay === undefined) return;
    const own = setTimeout(async () => {
      await run();
      // Meanwhile it may have been stopped or started anew.
      if (timer === own) wait(later);
    }, delay);
    timer = own;
  };
  const stop = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  return { start: () => wait(guideStatusRefreshDelaysMs), stop };
}

interface FollowedPage {
  orders: readonly StoreRow[];
  isOnline: boolean;
}

function readPage({ shell }: ShippingDesk): FollowedPage {
  const { data, settings } = shell.getState();
  return { orders: data.orders, isOnline: settings.isOnline };
}

const listGeneratingOrders = (orders: readonly StoreRow[]) =>
  listOpenGuideRequests(orders).filter(({ shipment }) => isEnvios99GuideJobPending(shipment));

/** Runs once at a time: a second run would ask the same. */
function createRefresh(desk: ShippingDesk): () => Promise<void> {
  let isRunning = false;
  return async () => {
    const { orders, isOnline } = readPage(desk);
    if (isRunning || !isOnline) return;
    isRunning = true;
    try {
      await mapWithConcurrency(listGeneratingOrders(orders), ({ order }) => refreshGuide(desk, order), CALLS_AT_ONCE);
    } finally {
      isRunning = false;
    }
  };
}

async function refreshGuide(desk: ShippingDesk, order: StoreRow): Promise<void> {
  // The next run asks again.
  const shipment = await readGuideStatus(desk, order).catch(() => undefined);
  const current = desk.shell.getState().actions.findOrder(order.id);
  // The order itself may have brought newer news meanwhile, or be gone.
  if (!shipment || !current || !isEnvios99GuideJobPending(toFields(getEnvios99Shipment(current)))) return;
  const updated = applyOrderShippingUpdate(desk, current, shipment);
  showGuideInPanel(desk, updated, shipment);
  if (getEnvios99GuideNumber(updated)) announceGuideCompleted(desk, updated, shipment);
}

/** The order itself can bring the news first, from the cloud. */
function announceFinished(desk: ShippingDesk, generating: readonly string[], orders: readonly StoreRow[]): void {
  for (const order of generating.flatMap((id) => orders.find((candidate) => candidate.id === id) ?? [])) {
    const shipment = toFields(getEnvios99Shipment(order));
    const isDone = !isEnvios99GuideJobPending(shipment) && hasEnvios99GuideCreated(order) && !isVoid(order);
    if (isDone) announceGuideCompleted(desk, order, shipment);
  }
}

/**
 * Forgets an earlier failure once its order needs no guide any more. It may even have got one, if only the answer was
 * lost.
 */
function forgetSettledFailure(desk: ShippingDesk): void {
  const { lastFailure } = desk.state.getState();
  const order = lastFailure && desk.shell.getState().data.orders.find(({ id }) => id === lastFailure.orderId);
  if (!order || isGuideRequestCandidate(order)) return;
  desk.state.setState({ lastFailure: null });
  announceFinished(desk, [order.id], [order]);
}
