/*
 * Brings discount requests and requested sale changes into one shape, so that the cashier can be
 * told of either decision in the same way. Discounts come first, then the changes, each in the
 * order given. The status is carried along but not judged: the caller says whether the request was
 * approved when it calls `describe`, and does any filtering by profile or status.
 */
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney, formatPercent } from "../../core/rules/money";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { type DiscountRequest, getApprovedPercent } from "../cart/discounts/discountRequest";
import type { RequestedDialog } from "../sale/pageRequests";

/** Something that a profile has asked the administrators for, to sell or to correct what it sold. */
interface TillRequest {
  id: string;
  status: string;
  profileId: string;
  /** The text for the cashier after the decision, and the window in which they continue. */
  describe(isApproved: boolean): { text: string; opens?: RequestedDialog };
}

interface Requests {
  discountRequests: readonly DiscountRequest[];
  authorizationLogs: readonly AuthorizationLog[];
  restaurantMode: boolean;
}

export function listTillRequests({ discountRequests, authorizationLogs, restaurantMode }: Requests): TillRequest[] {
  // The log holds other kinds of authorization too, which have no text here.
  const changes = authorizationLogs.filter(({ type }) => type === "sale_adjustment");
  return [
    ...discountRequests.map(describeDiscount),
    ...changes.map(({ id, status, profileId, requestedAction, originalSale }) => {
      const { total, transactionKind } = toFields(originalSale);
      const isCredit = transactionKind === "layaway";
      // Credit is tested first, so it is "el fiado" in a restaurant as well; only other sales are
      // named by the mode.
      const kind = isCredit ? "el fiado" : restaurantMode ? "el cobro" : "la venta";
      const what = `${kind} de ${formatMoney(total)}`;
      // Administrators change credit themselves, and turn the request down in either case.
      const describe = (isApproved: boolean) =>
        isCredit && requestedAction === "edit"
          ? { text: `Un administrador ya revisó ${what}.` }
          : describeChange(what, requestedAction, isApproved);
      return { id, status, profileId, describe };
    }),
  ];
}

/**
 * The asker is `cashierId` in a discount and `profileId` in a log, and is handed on as `profileId`
 * for both.
 */
function describeDiscount(request: DiscountRequest): TillRequest {
  const { id, status, cashierId: profileId, customerName, requestedDiscount } = request;
  // Brings its own leading space: "Marta" gives " para Marta", and an empty name leaves the
  // sentence to end after the percentage.
  const whom = customerName && ` para ${customerName}`;
  return {
    id,
    status,
    profileId,
    // A yes names the percentage that was granted, a no the one that was asked for. With 10 asked
    // and 0 granted, the approval speaks of 0.
    describe: (isApproved) =>
      isApproved
        ? {
            text: `Descuento de ${formatPercent(getApprovedPercent(request))} aprobado${whom}.`,
            opens: "pending-approvals",
          }
        : { text: `No te aprobaron el descuento de ${formatPercent(requestedDiscount)}${whom}.` },
  };
}

function describeChange(
  what: string,
  requestedAction: unknown,
  isApproved: boolean,
): ReturnType<TillRequest["describe"]> {
  if (!isApproved) return { text: `No te aprobaron cambiar ${what}.` };
  // An approved edit is still to be made by the cashier, so it opens the day's list. Any other
  // action is told as a void that is already done, with nothing left to open.
  return requestedAction === "edit"
    ? { text: `Ya puedes editar ${what}.`, opens: "today-transactions" }
    : { text: `Un administrador anuló ${what}.` };
}
