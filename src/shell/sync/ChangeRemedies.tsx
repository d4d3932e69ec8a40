/*
 * Turns one refused outbox operation into the buttons that can settle it; the pending dialog, the
 * review screen and the sync center each render it for their rows. Two kinds of refusal return
 * early with a lone acknowledgement. For the rest every button tests the operation on its own, so
 * several can stand side by side. Where a choice gives the cloud something to send, the handler
 * changes the outbox first and asks for a sync afterwards.
 */
import { dismissOutdatedEdit, OUTDATED_EDIT } from "../../inventory/sync/outdatedEdit";
import { dismissOperation } from "../../local-first/discardOperation";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { isHalfKnownSale, sendMissingPart } from "../../pos/sync/halfKnownSales";
import { isOvertakenOrder } from "../../pos/sync/overtakenOrders";
import { isShortSale, letShortSalePass } from "../../pos/sync/shortSales";
import { isRefusedTicket } from "../../restaurant/offline/restaurantOutbox";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { dropRows, showDeviceRows } from "../state/collections";
import { requestOutboxSync, syncLocalOutboxNow } from "./outboxSync";
import { renewRefused, showOvertakenOrder } from "./refusedChanges";

interface ChangeRemediesProps {
  operation: OutboxOperation;
  isOnline: boolean;
  /** True if another button beside these sends the change again. */
  hasRetryButton?: boolean;
}

/** What a person can decide about a change that the cloud refused. Shows nothing for one that is on its way. */
export function ChangeRemedies({ operation, isOnline, hasRetryButton = false }: ChangeRemediesProps) {
  if (operation.status !== "conflict") return null;
  if (operation.lastError === OUTDATED_EDIT) {
    return <RemedyButton onClick={() => dismissOutdatedEdit(operation.clientMutationId)}>Entendido</RemedyButton>;
  }
  // Offline this yields false, which React draws as nothing, and the buttons further down are not
  // offered for such an order either.
  if (isOvertakenOrder(operation)) {
    return isOnline && <RemedyButton onClick={() => showOvertakenOrder(operation)}>Entendido</RemedyButton>;
  }
  return (
    <>
      {isShortSale(operation) && (
        <RemedyButton onClick={() => letShortSalePass(operation).then(requestOutboxSync)}>
          Registrar con el stock que hay
        </RemedyButton>
      )}
      {isHalfKnownSale(operation) && (
        <RemedyButton onClick={() => completeSale(operation)}>Registrar lo que falta</RemedyButton>
      )}
      {isOnline && !hasRetryButton && (
        <RemedyButton onClick={() => renewRefused(operation).then(syncLocalOutboxNow)}>Volver a enviar</RemedyButton>
      )}
      {isRefusedTicket(operation) && (
        // Whoever has taken it down anew mustn't have it cooked twice.
        <RemedyButton onClick={() => dismissOperation(operation.clientMutationId, isRefusedTicket)}>
          Entendido
        </RemedyButton>
      )}
    </>
  );
}

export function RemedyButton(props: { onClick: () => Promise<void>; children: string }) {
  return <QuorviSecondaryButton {...props} />;
}

/**
 * Each part comes back with the id its row had before and the record that replaces it. The old row
 * is dropped before the new one is shown, or a list could hold both. The sync is requested once,
 * after the loop, when no part is left to swap.
 */
async function completeSale(operation: OutboxOperation): Promise<void> {
  for (const { collection, previousId, record } of await sendMissingPart(operation)) {
    dropRows(collection, operation.storeId, [previousId]);
    showDeviceRows(collection, [record]);
  }
  requestOutboxSync();
}
