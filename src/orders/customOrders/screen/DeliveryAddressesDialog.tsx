/*
 * Lists the customers of open custom orders with their addresses, to copy one or to open a chat.
 * The dialog derives the contacts from the orders and customers it is given and hands its
 * remaining props on to each row unchanged. A row does the copying itself and reports how it went
 * through showNotification, while the form's answers are opened by whoever owns the dialog.
 */
import { ClipboardList, Copy } from "lucide-react";
import { useMemo } from "react";
import type { StoreRow } from "../../../core/rules/storeRow";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import { writeClipboardText } from "../../../ui/feedback/clipboard";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { WhatsAppChatLink } from "../../../ui/feedback/WhatsAppChatLink";
import { CardList } from "../../../ui/longList/CardList";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { type CustomOrderContact, isPublicFormOrder, listOpenCustomOrderContacts } from "../../formOrders";
import type { GetChatLink } from "./chatLinks";

/**
 * What a row needs from outside. The dialog's props extend this, so a field added here reaches the
 * rows through the rest props without a change in the dialog's body.
 */
interface RowShell {
  getChatLink: GetChatLink;
  showNotification: ShowNotification;
  /**
   * Offered only on rows whose order came through the public form.
   */
  openAnswers: (order: StoreRow) => void;
}

interface DeliveryAddressesDialogProps extends RowShell {
  /** The orders, as the page sorts them. */
  orders: readonly StoreRow[];
  /**
   * Read together with the orders when the contacts are put together.
   */
  customers: readonly CustomerRecord[];
  onClose: () => void;
}

/** Where everything goes that is being made, for whoever plans the way or calls ahead. */
export function DeliveryAddressesDialog({ orders, customers, onClose, ...shell }: DeliveryAddressesDialogProps) {
  // Derived again only when one of the two lists is a new object. A list changed in place would
  // leave the old addresses on show.
  const contacts = useMemo(() => listOpenCustomOrderContacts(orders, customers), [orders, customers]);
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Direcciones de entrega"
      maxWidth="sm:max-w-3xl"
      mobileFull
      backLayerId="custom-orders:delivery-addresses"
      backLayerLabel="Direcciones de entrega"
      backLayerPriority={900}
    >
      <div className="flex flex-col gap-3">
        <p className="text-muted">Lista compacta de clientes y direcciones para copiar o contactar por WhatsApp.</p>
        {contacts.length === 0 && <EmptyPlace text="No hay encargos activos con datos de entrega." />}
        <CardList items={contacts} readKey={({ id }) => id}>
          {(contact) => <DeliveryAddressRow contact={contact} {...shell} />}
        </CardList>
      </div>
    </QuorviModal>
  );
}

/**
 * Takes the contact apart from the shell, so that the dialog can spread the same shell on all
 * rows.
 */
function DeliveryAddressRow({ contact, ...shell }: RowShell & { contact: CustomOrderContact<StoreRow> }) {
  // The name and address shown come from the contact. The order itself is still needed for the
  // chat link, for the check for a public form and for opening its answers.
  const { name, address, orderNumber, order } = contact;
  const { getChatLink, showNotification, openAnswers } = shell;
  const copyAddress = async () => {
    // The row shows "Sin dirección registrada" in place of an empty address. That text is never
    // copied: without an address the click ends here, with the clipboard untouched and no message.
    if (!address) return;
    try {
      // Awaited, so that success is reported only once the text has been written. A rejected write
      // skips the next line and lands in the catch, so one click gives one message.
      await writeClipboardText(address);
      showNotification("Dirección copiada.", "success");
    } catch {
      showNotification("No se pudo copiar.", "error");
    }
  };
  // The line with the order number is left out when there is none, and CopyableOrderNumber gets
  // the bare number, without the "Pedido #" that is shown.
  return (
    <article className="flex min-w-0 flex-col gap-2 rounded-card border border-line p-3">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 className="wrap-anywhere font-semibold">{name}</h3>
          <p className={`wrap-anywhere ${address ? "" : "text-muted"}`}>{address || "Sin dirección registrada"}</p>
          {orderNumber && (
            <CopyableOrderNumber
              as="p"
              value={orderNumber}
              showNotification={showNotification}
              className="text-muted text-small tabular-nums"
            >
              Pedido #{orderNumber}
            </CopyableOrderNumber>
          )}
        </div>
        <WhatsAppChatLink href={getChatLink(order)} label={`WhatsApp de ${name}`} />
        <QuorviSecondaryButton
          icon={Copy}
          title="Copiar dirección"
          aria-label="Copiar dirección"
          onClick={copyAddress}
          className="w-11 shrink-0 px-0!"
        />
      </div>
      {isPublicFormOrder(order) && (
        <QuorviSecondaryButton icon={ClipboardList} onClick={() => openAnswers(order)}>
          Ver formulario
        </QuorviSecondaryButton>
      )}
    </article>
  );
}
