/*
 * Follows the shop's data and notifies a cashier when one of their own requests, for a discount or
 * for a change of a sale, is approved or rejected. It remembers the ids that were pending at the
 * last look; once the data changes, those among them that are decided are announced, and the ids
 * are gathered anew. Both kinds of request are first brought into one shape that words its own
 * answer, so the watching code needn't tell them apart.
 */
import { useEffect } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { type DiscountRequest, getApprovedPercent, listOwnDiscountRequests } from "../cart/discounts/discountRequest";
import type { PosDialog } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { usePosStores } from "../state/PosSaleProvider";

interface OwnRequest {
  id: string;
  status: string;
  /** What the cashier reads once it was decided, and where they go on from there. */
  describe(isApproved: boolean): { text: string; opens?: PosDialog };
}

/** Whoever asked the administrators for something has a customer waiting: the till tells them what was decided. */
export function useRequestAnswers(): void {
  const { sale, shell } = usePosStores();
  useEffect(() => {
    const listAwaited = () => {
      const awaited = listOwnRequests(shell.getState()).filter(({ status }) => status === "pending");
      return new Set(awaited.map(({ id }) => id));
    };
    // Requests that were decided before this ran are not in the set, so old answers aren't
    // announced when the till opens.
    let awaited = listAwaited();
    return shell.subscribe(({ data }, { data: before }) => {
      const { discountRequests, authorizationLogs } = data;
      // The lists are compared by reference, which is cheap but needs a changed list to be a new
      // array. Other changes of the shell end here.
      if (discountRequests === before.discountRequests && authorizationLogs === before.authorizationLogs) return;
      const { showNotification } = shell.getState().actions;
      for (const { id, status, describe } of listOwnRequests(shell.getState())) {
        // Without the check of the set, a decided request would be announced again at each later
        // change of these lists.
        if (!awaited.has(id) || !["approved", "rejected"].includes(status)) continue;
        const isApproved = status === "approved";
        const { text, opens } = describe(isApproved);
        const action = opens && { label: "Abrir", onClick: () => sale.setState({ dialog: opens }) };
        showNotification(text, isApproved ? "success" : "warning", action);
      }
      // Has to come after the loop: gathered before it, the set would already lack the requests
      // that were just decided.
      awaited = listAwaited();
    });
  }, [sale, shell]);
}

function listOwnRequests({ data, settings }: PosShell): OwnRequest[] {
  const { selectedProfile: profile, restaurantMode } = settings;
  const changes = data.authorizationLogs.filter(
    ({ type, profileId }) => type === "sale_adjustment" && profileId === profile?.id,
  );
  return [
    ...listOwnDiscountRequests(data.discountRequests, profile).map(describeDiscount),
    ...changes.map(({ id, status, requestedAction, originalSale }) => {
      const { total, transactionKind } = toFields(originalSale);
      // Store credit is named as such even in a restaurant; the mode matters only for the rest.
      const kind = transactionKind === "layaway" ? "el fiado" : restaurantMode ? "el cobro" : "la venta";
      const what = `${kind} de ${formatMoney(total)}`;
      return { id, status, describe: (isApproved: boolean) => describeChange(what, requestedAction, isApproved) };
    }),
  ];
}

function describeDiscount(request: DiscountRequest): OwnRequest {
  const { id, status, customerName, requestedDiscount } = request;
  const whom = customerName && ` para ${customerName}`;
  return {
    id,
    status,
    // An approval names the percent that was granted, a refusal the one that was asked for.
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
): ReturnType<OwnRequest["describe"]> {
  if (!isApproved) return { text: `No te aprobaron cambiar ${what}.` };
  // Leave to edit still has to be used by the cashier, so it opens the list. Otherwise the sale is
  // already gone and there is nothing to open.
  return requestedAction === "edit"
    ? { text: `Ya puedes editar ${what}.`, opens: "today-transactions" }
    : { text: `Un administrador eliminó ${what}.` };
}
