import { useEffect, useRef } from "react";
import { toText } from "../../core/rules/text";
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
 * knows, on whatever page they are. Of an answer that comes while another profile is open they hear when theirs is.
 */
export function useRequestAnswers(): void {
  const { store, profile, flags } = useOpenStore();
  const storeId = store?.id ?? "";
  const profileId = profile?.id;
  const { restaurantMode } = flags;
  const discountRequests = useCollections((collections) => getStoreRecords(collections.discount_requests, storeId));
  const authorizationLogs = useCollections((collections) => getStoreRecords(collections.authorization_logs, storeId));
  const awaitedIds = useRef(new Set<string>());
  useEffect(() => {
    const awaited = awaitedIds.current;
    for (const request of listTillRequests({ discountRequests, authorizationLogs, restaurantMode })) {
      const { id, status } = request;
      if (status === "pending") awaited.add(id);
      else if (request.profileId === profileId && awaited.delete(id)) tellAnswer(request);
    }
  }, [discountRequests, authorizationLogs, restaurantMode, profileId]);
}

const toldIds = new Set<string>();

/** A push about it may come later, and says less. */
export const wasAnswerTold = (requestId: unknown) => toldIds.has(toText(requestId));

/** Where a cashier goes on from the answer. Null while this device doesn't know it, and where there is nothing to do. */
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
