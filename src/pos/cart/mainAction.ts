import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { getRestaurantOrderEntryCopy } from "../layout/orderEntryCopy";
import { getPosService } from "../sale/posDerived";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";

/** The large button's text, and the reason if this person can't press it; empty if they can. */
export function getMainAction(
  { paymentMethod, editingLayaway, serviceMode }: PosSaleState,
  settings: PosSettings,
  discountNeedsApproval: boolean,
): { label: string; missing: string } {
  const { restaurantMode, sellerMode } = settings;
  const { tableOrderAllowed, serviceBlocked, blockedReason } = getPosService(settings, serviceMode);
  if (tableOrderAllowed) {
    const { primaryAction } = getRestaurantOrderEntryCopy({ tableOrder: true, sellerMode });
    return { label: primaryAction, missing: "" };
  }
  if (serviceBlocked) return { label: "Atención no disponible", missing: blockedReason };
  // Whatever has to be agreed on or lent is up to the cashier, who gets the cart.
  if (sellerMode && !restaurantMode) return { label: "Enviar a Caja", missing: "" };
  if (discountNeedsApproval) return { label: "Solicitar autorización", missing: "" };
  if (editingLayaway?.transactionKind === "layaway") return { label: "Actualizar Fiado", missing: "" };
  if (paymentMethod === STORE_CREDIT_METHOD) return { label: "Crear Fiado", missing: "" };
  return { label: restaurantMode ? "Registrar cobro" : "Procesar", missing: "" };
}
