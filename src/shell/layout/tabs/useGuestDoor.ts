import { useMemo } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import type { GuestDoor } from "../../../restaurant/operations/tables/GuestsAtDoor";
import { normalizeGuestFlowSettings } from "../../../restaurant/settings/guestFlowSettings";
import { restaurantServices } from "../../actions/restaurantOperations";
import { showNotification } from "../../services/notices";

/** What receiving a restaurant's guests needs. Undefined where it takes no reservations and has no waiting list. */
export function useGuestDoor(store: StoreRecord | null): GuestDoor | undefined {
  return useMemo(() => {
    const { guestFlow, timeZone } = toFields(store?.restaurant);
    const { enabled, defaultQuotedWaitMinutes } = normalizeGuestFlowSettings(guestFlow);
    if (!enabled) return undefined;
    const { ownerUid, storeId, profileId } = restaurantServices.getPlace();
    return { account: { ownerUid, storeId, profileId }, timeZone, defaultQuotedWaitMinutes, showNotification };
  }, [store]);
}
