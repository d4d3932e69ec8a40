import { useCallback, useEffect, useRef, useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { ShowNotification } from "../../ui/feedback/notification";
import { ANSWER_LIMIT_MS } from "../operations/shellServices";
import type { RestaurantAccount } from "../settings/hub/useTableList";
import { normalizeRestaurantCustomerProfile, type RestaurantCustomerProfile } from "./customerProfile";

export interface Diner {
  customerId: string;
  account: RestaurantAccount;
  showNotification: ShowNotification;
}

const UNREAD = "No fue posible consultar las preferencias.";

/**
 * What the cloud keeps of one diner. No device stores a copy, so it lasts only while somebody looks at it. Use it in a
 * component that belongs to this one diner, so that no answer is ever shown for another.
 */
export function useDinerProfile({ customerId, account, showNotification }: Diner) {
  const [profile, setProfile] = useState<RestaurantCustomerProfile>();
  const [isBusy, setIsBusy] = useState(true);
  const isShown = useRef(true);
  const { ownerUid, storeId, profileId } = account;

  const ask = useCallback(
    async (send: (place: RestaurantAccount) => Promise<unknown>) => {
      setIsBusy(true);
      try {
        const answer = await withTimeout(send({ ownerUid, storeId, profileId }), ANSWER_LIMIT_MS);
        const found = normalizeRestaurantCustomerProfile(toFields(answer).profile);
        setProfile(found);
        return found;
      } finally {
        setIsBusy(false);
      }
    },
    [ownerUid, storeId, profileId],
  );
  const read = useCallback(
    () => ask((place) => restaurantClient.restaurantCustomerProfileGet({ ...place, customerId })),
    [ask, customerId],
  );
  useEffect(() => {
    isShown.current = true;
    // The card says that it knows nothing.
    read().catch(() => {});
    return () => {
      isShown.current = false;
    };
  }, [read]);

  return {
    profile,
    isBusy,
    async refresh(): Promise<void> {
      if (isBusy) return;
      try {
        await read();
        if (isShown.current) showNotification("Preferencias actualizadas.", "success");
      } catch (error) {
        if (isShown.current) showNotification(describeFailure(error, UNREAD), "error");
      }
    },
    /**
     * Resolves to false if the profile wasn't saved: then what was filled in stays. A form keeps its id for all
     * attempts.
     */
    async save(edited: RestaurantCustomerProfile, actionId: string): Promise<boolean> {
      if (isBusy) return false;
      const change = { customerId, expectedRevision: edited.revision, actionId, profile: edited };
      try {
        const saved = await ask((place) => restaurantClient.restaurantCustomerProfileSave({ ...place, ...change }));
        const isKept = saved.preferenceConsent.accepted;
        showNotification(
          isKept ? "Preferencias guardadas con consentimiento." : "Consentimiento revocado y preferencias eliminadas.",
          "success",
        );
        return true;
      } catch (error) {
        showNotification(describeFailure(error, "No fue posible guardar las preferencias."), "error");
        return false;
      }
    },
  };
}
