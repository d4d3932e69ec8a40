import type { MouseEvent } from "react";
import { isPlainClick } from "../../../ui/controls/plainClick";

interface PremiumWarrantyLinkProps {
  /** The address of the page about warranty; empty when the store has none. */
  href: string;
  /** Shows the page without leaving the store. */
  onOpen?: () => void;
  className?: string;
}

export function PremiumWarrantyLink({ href, onOpen, className = "" }: PremiumWarrantyLinkProps) {
  if (!href) return null;
  const open = (click: MouseEvent) => {
    // With a key held, the browser opens the link in a new tab as usual.
    if (!onOpen || !isPlainClick(click)) return;
    click.preventDefault();
    onOpen();
  };
  return (
    <a href={href} onClick={open} className={className}>
      Garantía y devoluciones
    </a>
  );
}
