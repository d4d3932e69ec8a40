import { useEffect } from "react";
import { chatOutboxHandlers } from "../../chat/sync/chatOutboxHandlers";
import { forgetUnsentChanges } from "../../chat/sync/unsentChanges";
import { renewCloudTime } from "../../core/backend/cloudTime";
import { withoutOtherWindows } from "../../core/runtime/otherWindows";
import { listUnsentIds } from "../../local-first/outboxQueue";
import { runOutboxSyncExclusive } from "../../local-first/outboxRunner";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { createSyncLoop, type PassCounts, type SyncLoop } from "../../local-first/sync/syncLoop";
import { canReachCloud, useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { createSyncSession } from "./createSyncSession";

/** One loop for each store, by its id. */
const loops = new Map<string, SyncLoop>();

/** Sends a store's chats after somebody has written something. Without a network, that waits. */
export function sendChats(storeId: string): void {
  if (!canReachCloud()) return;
  const loop =
    loops.get(storeId) ??
    createSyncLoop({
      listUnsent: () => listUnsentIds(storeId, "chats", findOnlyAuthor()),
      runPass: () => sendChatPass(storeId),
      onRunEnd: () => {},
    });
  loops.set(storeId, loop);
  loop.sendNow();
}

/**
 * On a device that was let in, the cloud takes only the words of whoever has their profile open there. A colleague's wait until they
 * are back. Undefined where everybody's can be sent.
 */
function findOnlyAuthor(): string | undefined {
  return useInvite.getState().session?.ownerUid ? (useSession.getState().selectedProfile?.id ?? "") : undefined;
}

/**
 * Sends chats beside the store's business, so that no sale waits behind a photo on a slow line, and no message behind a
 * day of sales. Chats of the account's other stores are sent too, since nobody may open those here for a long time.
 */
export function useChatSync(): void {
  const storeIds = useCollections(({ stores }) => stores.map(({ id }) => id).join("|"));
  const canSend = useCanReachCloud();
  const openId = useSession(({ selectedProfile }) => selectedProfile?.id);
  useEffect(() => forgetUnsentChanges, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever opens their profile may have left something here
  useEffect(() => {
    if (!canSend) return;
    for (const storeId of storeIds.split("|").filter(Boolean)) sendChats(storeId);
    return () => {
      for (const loop of loops.values()) loop.stop();
      loops.clear();
    };
  }, [canSend, storeIds, openId]);
}

export async function sendChatPass(storeId: string): Promise<PassCounts> {
  await renewCloudTime();
  const { session, announceChanges } = createSyncSession(storeId);
  const handlers = joinOutboxHandlers([chatOutboxHandlers], session);
  const counts = await withoutOtherWindows(`quorvi-chats-${storeId}`, () =>
    runOutboxSyncExclusive({ storeId, handlers, lane: "chats", profileId: findOnlyAuthor() }),
  );
  await announceChanges();
  return counts;
}
