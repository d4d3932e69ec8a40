import type { FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";

export const notificationFunctions: FunctionGroup = {
  /**
   * Finds the devices of whom a request or its answer concerns. A local backend reaches no push service, so it says that
   * nothing was sent.
   */
  notificationDispatchAuthorization(request, call) {
    const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
    if (!call.actsForStore(place)) throw storeAccessRefused();
    const targets = Array.isArray(request.targetProfileIds) ? request.targetProfileIds : [];
    const registrations = call.accountDocuments(place.ownerUid).list("notification_tokens");
    const found = registrations.filter(
      ([, device]) =>
        device.enabled === true && device.storeId === place.storeId && targets.includes(readText(device, "profileId")),
    );
    const reason = found.length > 0 ? "push-unavailable" : "no-registered-device";
    return { ok: false, skipped: true, reason, tokenCount: found.length };
  },
};
