import { type CSSProperties, type DragEvent, type MouseEvent, type ReactNode, useState } from "react";
import { resolvePageHttpUrl } from "../../core/rules/safeAddresses";
import type { CatalogContact } from "../storeContacts";
import { ContactPicker } from "./buyersWindows";

interface CatalogContactsDialogProps {
  contacts: readonly CatalogContact[];
  /** Links to it ask whom to write to, in a store with several people who answer. */
  contactUrl: string;
  contactMessage: string;
  /** All contacts get it, also those with a message of their own. */
  preferProvidedMessage?: boolean;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** The frame around a store's page. Its pictures stay on it: phones offer to save and to drag them. */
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
    // The question's own links lead to the chats.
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
