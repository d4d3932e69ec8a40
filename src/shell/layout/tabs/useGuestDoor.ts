/*
 * Decides whether the open store can receive guests and, if so, gathers the account, time zone,
 * quoted wait and changes for the guests window. The restaurant's guest settings and the profile's
 * right to see tables must both allow it; if either doesn't, the result is undefined.
 */
import { useMemo } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import type { GuestDoor } from "../../../restaurant/guestFlow/GuestsWindow";
import { normalizeGuestFlowSettings } from "../../../restaurant/settings/guestFlowSettings";
import { getOperationCapabilities } from "../../../restaurant/staff/operationCapabilities";
import { restaurantServices } from "../../actions/restaurantOperations";
import { showNotification } from "../../services/notices";
import { useOpenStore } from "../../state/openStore";
import { useTablesNews } from "../../state/tablesNews";

/** What is needed to receive guests. Undefined if the restaurant has neither reservations nor a waiting list. */
export function useGuestDoor(): GuestDoor | undefined {
  const { store, profile } = useOpenStore();
  const changesElsewhere = useTablesNews(({ guestChanges }) => guestChanges);
  // The place is read by a plain call and not through a hook, so it is refreshed only when the
  // store, the profile or the guest changes do.
  return useMemo(() => {
    const { guestFlow, timeZone } = toFields(store?.restaurant);
    const { enabled, defaultQuotedWaitMinutes } = normalizeGuestFlowSettings(guestFlow);
    if (!enabled || !getOperationCapabilities(profile).tablesView) return undefined;
    const { ownerUid, storeId, profileId } = restaurantServices.getPlace();
    const account = { ownerUid, storeId, profileId };
    return { account, timeZone, defaultQuotedWaitMinutes, changesElsewhere, showNotification };
  }, [store, profile, changesElsewhere]);
}
