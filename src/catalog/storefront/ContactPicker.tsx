/*
 * Shows a modal list of contacts, each with a phone number that can be selected and a WhatsApp
 * link with a message filled in. The modal and a back press both end in the caller's `onClose`:
 * the modal gets it directly, the back press through a callback registered while the picker is
 * mounted.
 */
import { useEffect, useEffectEvent } from "react";
import { buildSafeWhatsAppUrl } from "../../core/rules/whatsApp";
import { takeBackPresses } from "../../ui/backLayer/backPresses";
import { WhatsAppChatLink } from "../../ui/feedback/WhatsAppChatLink";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CatalogContact } from "../storeContacts";

interface ContactPickerProps {
  contacts: readonly CatalogContact[];
  /** The message for contacts that have none of their own. */
  contactMessage: string;
  /** True when all contacts get `contactMessage`. */
  preferProvidedMessage?: boolean;
  onClose: () => void;
}

/** Lists the store's contacts, each with a number and a link to the chat. */
export default function ContactPicker(props: ContactPickerProps) {
  const { contacts, contactMessage, preferProvidedMessage, onClose } = props;
  // This function calls the newest `onClose`, so the effect can leave it out of its dependencies.
  // As a dependency, a new arrow function from the parent would register the picker again at each
  // render.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const listening = new AbortController();
    const taker = { handledBy: "public-catalog-contact-picker", decision: "closeContactPicker" };
    takeBackPresses(taker, listening.signal, () => close());
    // The signal is how this component withdraws its callback when it unmounts.
    return () => listening.abort();
  }, []);
  // An absent or empty message falls back to `contactMessage`, and `preferProvidedMessage` skips
  // the contact's own even when it has one.
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Elige con quién contactar"
      backLayerId="public-catalog:contact-picker"
      backLayerLabel="Contactos de la tienda"
      backLayerPriority={340}
    >
      <div data-public-catalog-contact-picker="true">
        <p className="text-muted">También puedes seleccionar el número para copiarlo.</p>
        <ul className="mt-3 divide-y divide-line">
          {contacts.map(({ id, name, phone, url, message }) => (
            <li key={id} className="flex min-h-16 items-center gap-3 py-2">
              <span className="min-w-0 flex-1">
                <span className="block font-semibold">{name}</span>
                <span title="Seleccionar número" className="select-all text-muted tabular-nums">
                  +{phone}
                </span>
              </span>
              <WhatsAppChatLink
                href={buildSafeWhatsAppUrl({
                  baseUrl: url,
                  message: (!preferProvidedMessage && message) || contactMessage,
                })}
                label={`Escribir por WhatsApp a ${name}`}
                title={`WhatsApp: ${name}`}
              />
            </li>
          ))}
        </ul>
      </div>
    </QuorviModal>
  );
}
