import { WhatsAppLogoIcon } from "./WhatsAppLogoIcon";

interface WhatsAppChatLinkProps {
  /** Empty for somebody without a number: then there is no link. */
  href: string;
  label: string;
  title?: string;
}

/** Opens the chat with a customer beside the application. The picture is smaller than what a finger needs: its edge is in line. */
export function WhatsAppChatLink({ href, label, title = "WhatsApp" }: WhatsAppChatLinkProps) {
  if (!href) return null;
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      title={title}
      aria-label={label}
      className="-mr-2 grid size-11 shrink-0 place-items-center rounded-full"
    >
      <WhatsAppLogoIcon size={28} />
    </a>
  );
}
