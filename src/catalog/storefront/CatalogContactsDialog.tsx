import { type CSSProperties, type DragEvent, type MouseEvent, type ReactNode, useState } from "react";
import { resolvePageHttpUrl } from "../../core/rules/safeAddresses";
import type { CatalogContact } from "../storeContacts";
import { ContactPicker } from "./buyersWindows";

interface CatalogContactsDialogProps {
  contacts: readonly CatalogContact[];
  /** The address of the store's chat. In a store with several contacts, links to it first ask whom to write to. */
  contactUrl: string;
  contactMessage: string;
  /** True when `contactMessage` also replaces the contacts' own messages. */
  preferProvidedMessage?: boolean;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** The frame around a store's page. It blocks the menus and drags by which phones would save its pictures. */
export function CatalogContactsDialog({
  contacts,
  contactUrl,
  contactMessage,
  preferProvidedMessage,
  className = "",
  style,
  children,
}: CatalogContactsDialogProps) {
  const [isChoosing, setIsChoosing] = useState(false);
  const askWhom = (click: MouseEvent) => {
    const link = (click.target as Element).closest("a[href]");
    // The links of the open question lead to the chats, so they are followed.
    if (isChoosing || contacts.length < 2 || !contactUrl || !link) return;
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
      className={`[-webkit-touch-callout:none] ${className}`}
      style={style}
      onClickCapture={askWhom}
      onContextMenuCapture={keepPicture}
      onDragStartCapture={keepPicture}
    >
      {children}
      {isChoosing && (
        <ContactPicker
          contacts={contacts}
          contactMessage={contactMessage}
          preferProvidedMessage={preferProvidedMessage}
          onClose={() => setIsChoosing(false)}
        />
      )}
    </div>
  );
}
