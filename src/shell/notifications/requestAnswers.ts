import { useEffect, useMemo } from "react";
import { hasSameContent } from "../../core/rules/fingerprint";
import { asArray, toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { playNotificationChime } from "../../core/runtime/sounds";
import { listTillRequests } from "../../pos/history/tillRequests";
import type { RequestedDialog } from "../../pos/sale/pageRequests";
import { openTab } from "../actions/selectTab";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { getStoreRecords } from "../state/storeRecords";

/**
 * Whoever asked the administrators for something has a customer waiting: they read what was decided as soon as this device
 * knows, on whatever page they are. Of an answer that comes while another profile is open, or none and Quorvi is closed, they
 * hear when theirs is.
 */
export function useRequestAnswers(): void {
  const { store, profile, flags } = useOpenStore();
  const storeId = store?.id ?? "";
  const profileId = profile?.id;
  const { restaurantMode } = flags;
  const discountRequests = useCollections((collections) => getStoreRecords(collections.discount_requests, storeId));
  const authorizationLogs = useCollections((collections) => getStoreRecords(collections.authorization_logs, storeId));
  const awaited = useMemo(() => new Set(readAwaited(storeId)), [storeId]);
  useEffect(() => {
    const before = [...awaited];
    for (const request of listTillRequests({ discountRequests, authorizationLogs, restaurantMode })) {
      const { id, status } = request;
      if (status === "pending") awaited.add(id);
      else if (request.profileId === profileId && awaited.delete(id)) tellAnswer(request);
    }
    if (!hasSameContent(before, [...awaited])) keepAwaited(storeId, awaited);
  }, [awaited, storeId, discountRequests, authorizationLogs, restaurantMode, profileId]);
}

/** Requests that are gone without an answer are forgotten with time. */
const MOST_AWAITED = 100;

const getAwaitedKey = (storeId: string) => `quorvi-awaited-answers:${storeId}`;

const readAwaited = (storeId: string) => asArray(readStoredJson(getAwaitedKey(storeId))).map(toText);

const keepAwaited = (storeId: string, awaited: ReadonlySet<string>) =>
  writeStored(getAwaitedKey(storeId), JSON.stringify([...awaited].slice(-MOST_AWAITED)));

const toldIds = new Set<string>();

/** A push about it may come later, and says less. */
export const wasAnswerTold = (requestId: unknown) => toldIds.has(toText(requestId));

/**
 * The window in which a cashier continues after the answer. Null until this device knows the answer, and if there is
 * nothing to do.
 */
export function findAnswerDialog(requestId: string): RequestedDialog | null {
  const { discount_requests: discountRequests, authorization_logs: authorizationLogs } = useCollections.getState();
  const requests = listTillRequests({ discountRequests, authorizationLogs, restaurantMode: false });
  const request = requests.find(({ id }) => id === requestId);
  return request?.describe(request.status === "approved").opens ?? null;
}

function tellAnswer({ id, status, describe }: ReturnType<typeof listTillRequests>[number]): void {
  const isApproved = status === "approved";
  const { text, opens } = describe(isApproved);
  toldIds.add(id);
  playNotificationChime();
  const action = opens && { label: "Abrir", onClick: () => openTab("pos", { tillDialog: opens }) };
  showNotification(text, isApproved ? "success" : "warning", action);
}
