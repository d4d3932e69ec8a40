/*
 * Tells the user about queued changes that nobody is going to send. The hook works out which
 * stores are being served, reads the queue again whenever the outbox changes, and keeps the
 * resulting text in its state. A separate function lists the titles of waiting changes without
 * asking who sends them.
 */
import { useEffect, useState } from "react";
import { type QuorviLanguage, useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { toText } from "../../core/rules/text";
import { listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import { getCachedStoreSnapshot } from "../../local-first/storeSnapshots";
import { getOutboxOperationTitle } from "../../local-first/sync-center/operationTitle";
import { useIsCloudSessionReady } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { describeStrandedChanges, findStrandedChanges, type ServedStores } from "./strandedChanges";
import { watchOutbox } from "./watchOutbox";

/** A text about changes that wait here and that nobody sends; empty if all are on their way. */
export function useStrandedChanges(isStoreOpen: boolean): string {
  const { translate } = useQuorviLanguage();
  const isServed = useIsCloudSessionReady() || isStoreOpen;
  const activeStoreId = useSession(getActiveStoreId);
  // Joined into one text because a fresh array would differ at each selection, and the effect
  // below would start again although the stores are the same.
  const accountStoreIds = useCollections(({ stores }) => stores.map(({ id }) => id).join("|"));
  // Without a cloud session or an open store, no store counts as served.
  const [openId, otherIds] = isServed ? [activeStoreId, accountStoreIds] : ["", ""];
  const [text, setText] = useState("");
  useEffect(() => {
    let isCurrent = true;
    const stop = watchOutbox(async () => {
      const served = { openId, otherIds: otherIds.split("|") };
      // A queue that can't be read gives no text, the same as a queue in which all is on its way.
      const read = await readStrandedChanges(served, translate).catch(() => "");
      // A slow read may end after the stores have changed or the component has gone; its outdated
      // text is dropped.
      if (isCurrent) setText(read);
    });
    return () => {
      isCurrent = false;
      stop();
    };
  }, [openId, otherIds, translate]);
  return text;
}

export async function readStrandedChanges(
  served: ServedStores,
  translate: QuorviLanguage["translate"],
): Promise<string> {
  const changes = findStrandedChanges(await listQueuedChanges(""), served);
  // Several changes for one store would otherwise load its snapshot and name it several times.
  const storeIds = [...new Set(changes.map(({ storeId }) => storeId))];
  const stores = await Promise.all(storeIds.map(getCachedStoreSnapshot));
  // A store without a cached snapshot or a name is left out, so there can be fewer names than
  // stores.
  const storeNames = stores.map((store) => toText(store?.name)).filter(Boolean);
  return describeStrandedChanges(changes, storeNames, translate);
}

/** The titles of the oldest changes on this device, whichever store they are for. */
export async function listWaitingTitles(limit: number): Promise<string[]> {
  const ids = (await listQueuedChanges("")).map(({ clientMutationId }) => clientMutationId);
  // Cut to the limit before the operations are read, which spares reading a long queue. As equal
  // titles are merged afterwards, a limit of 5 with two equal titles gives 4.
  const titles = (await readOutboxOperations(ids.slice(0, limit))).map(getOutboxOperationTitle);
  // A product that was edited twice is named once.
  return [...new Set(titles)];
}
