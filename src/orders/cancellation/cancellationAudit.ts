/*
 * Reads who cancelled an order, when and why from whichever alternative field holds a value; fixed
 * fallbacks keep name, role and reason from being empty, while time has none.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { NamedProfile } from "../../sales/records/orderLabels";

/** Who cancelled an order and why. Older versions kept it under other names. */
export function getOrderCancellationAudit(order: Fields, profiles: readonly NamedProfile[]) {
  const profileId = firstText(order.canceledByProfileId, order.cancelledByProfileId);
  const knownName = firstText(
    order.canceledByProfileNameSnapshot,
    order.canceledByProfileName,
    order.cancelledByProfileName,
    order.profileNameSnapshot,
  );
  // The listed profile's present name wins over the one stored in the order, which serves once
  // that profile is no longer listed.
  return {
    name: profiles.find(({ id }) => id === profileId)?.name || knownName || "Perfil no registrado",
    role: firstText(order.canceledByRole, order.cancelledByRole) || "admin",
    time: firstText(order.canceledAt, order.cancelledAt, order.reversedAt),
    reason:
      firstText(order.cancellationReason, order.cancelReason, order.cancelledReason, order.reason) ||
      "Sin justificacion registrada",
  };
}
