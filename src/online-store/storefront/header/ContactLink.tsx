/*
 * A link with a message icon that headers use for contact, and that vanishes when the store has no
 * contact address.
 */
import { MessageCircle } from "lucide-react";

interface ContactLinkProps {
  contactUrl: string;
  /**
   * Must also set the display, as in "hidden px-2 sm:flex", because the link itself sets none and
   * its alignment and gap need a flex box.
   */
  className: string;
  children: string;
}

/** Opens a chat with the store in another tab. */
export function ContactLink({ contactUrl, className, children }: ContactLinkProps) {
  if (!contactUrl) return null;
  return (
    <a
      href={contactUrl}
      target="_blank"
      rel="noopener noreferrer"
      className={`min-h-11 shrink-0 items-center gap-2 ${className}`}
    >
      <MessageCircle size={18} strokeWidth={1.8} aria-hidden />
      {children}
    </a>
  );
}
