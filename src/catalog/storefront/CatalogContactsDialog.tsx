import {
  type CSSProperties,
  type DragEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useState,
} from "react";
import { resolvePageHttpUrl } from "../../core/rules/safeAddresses";
import { buildSafeWhatsAppUrl } from "../../core/rules/whatsApp";
import { addOverlayEntry, takeBackPresses } from "../../ui/backLayer/overlayExits";
import { WhatsAppChatLink } from "../../ui/feedback/WhatsAppChatLink";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CatalogContact } from "../storeContacts";

interface CatalogContactsDialogProps {
  contacts: readonly CatalogContact[];
  /** Links to it ask whom to write to, in a store with several people who answer. */
  contactUrl: string;
  contactMessage: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** The frame around a store's page. Its pictures stay on it: phones offer to save and to drag them. */
export function CatalogContactsDialog({
  contacts,
  contactUrl,
  contactMessage,
  style,
  children,
}: CatalogContactsDialogProps) {
  const [isChoosing, setIsChoosing] = useState(false);
  const askWhom = (click: MouseEvent) => {
    const link = (click.target as Element).closest("a[href]");
    if (contacts.length < 2 || !contactUrl || !link || !click.currentTarget.contains(link)) return;
    if (resolvePageHttpUrl(link.getAttribute("href")) !== resolvePageHttpUrl(contactUrl)) return;
    click.preventDefault();
    click.stopPropagation();
    setIsChoosing(true);
  };
  const keepPicture = (event: MouseEvent | DragEvent) => {
    if ((event.target as Element).closest("img, picture")) event.preventDefault();
  };
  return (
    <div
      data-public-catalog-root="true"
      className="min-h-dvh [-webkit-touch-callout:none]"
      style={style}
      onClickCapture={askWhom}
      onContextMenuCapture={keepPicture}
      onDragStartCapture={keepPicture}
    >
      {children}
      {isChoosing && (
        <ContactPicker contacts={contacts} contactMessage={contactMessage} onClose={() => setIsChoosing(false)} />
      )}
    </div>
  );
}

interface ContactPickerProps extends Pick<CatalogContactsDialogProps, "contacts" | "contactMessage"> {
  onClose: () => void;
}

function ContactPicker({ contacts, contactMessage, onClose }: ContactPickerProps) {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    const endVisit = addOverlayEntry("quorviPublicContactPicker", signal, () => close());
    takeBackPresses({ handledBy: "public-catalog-contact-picker", decision: "closeContactPicker" }, signal, () =>
      close(),
    );
    return () => {
      listening.abort();
      endVisit();
    };
  }, []);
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
                href={buildSafeWhatsAppUrl({ baseUrl: url, message: message || contactMessage })}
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
