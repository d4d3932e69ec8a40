import { useEffect } from "react";
import { onPageHide } from "../../core/runtime/pageHide";
import { listKeptChanges } from "../../restaurant/offline/orderChanges";
import { keepOperationsCopy } from "../../restaurant/operations/refreshActions";
import { keepUnanswered, keepUnansweredTickets, refreshRestaurantOperations } from "../actions/restaurantOperations";
import { canReachCloud } from "../state/cloudSession";
import { useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { followOutbox } from "../sync/watchOutbox";

/** Keeps on the device what somebody did in the restaurant, and reads the orders again once the cloud has heard of it. */
export function useKeptOperations(): void {
  useEffect(() => followOutbox(readSentOrders), []);
  useEffect(followReadOrders, []);
  useEffect(() => onPageHide(keepOnDevice), []);
}

function keepOnDevice(): void {
  for (const keep of [keepUnanswered, keepUnansweredTickets]) void keep().catch(() => {});
}

/**
 * Reads the orders once nothing waits any more, or once something was refused: those orders differ from what this
 * device shows.
 */
async function readSentOrders(): Promise<void> {
  const { changes, readAt } = useRestaurantOperations.getState();
  const waited = changes.filter(({ isKept, settledAt }) => isKept && settledAt === undefined);
  if (waited.length === 0 || !canReachCloud()) return;
  const known = await listKeptChanges(getActiveStoreId(useSession.getState()), readAt);
  const isRefused = waited.some(({ actionId }) => !known.some((change) => change.actionId === actionId));
  const isAllSent = known.every(({ settledAt }) => settledAt !== undefined);
  if (isRefused || isAllSent) await refreshRestaurantOperations();
}

const COPY_AFTER_MS = 2_000;

/** The device's copy follows what was done since the last reading: without a network the next start begins with it. */
function followReadOrders(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const keepNow = () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    const session = useSession.getState();
    const scope = { storeId: getActiveStoreId(session), profileId: session.selectedProfile?.id ?? "" };
    void keepOperationsCopy(scope, useRestaurantOperations.getState());
  };
  const stopFollowing = useRestaurantOperations.subscribe((queue, before) => {
    const isPatched = queue.readOrders !== before.readOrders && queue.readAt === before.readAt && queue.readAt > 0;
    if (isPatched) timer ??= setTimeout(keepNow, COPY_AFTER_MS);
    // Another restaurant or profile was opened.
    if (queue.readAt === 0) timer = void clearTimeout(timer);
  });
  const stopWatching = onPageHide(keepNow);
  return () => {
    clearTimeout(timer);
    stopFollowing();
    stopWatching();
  };
}
