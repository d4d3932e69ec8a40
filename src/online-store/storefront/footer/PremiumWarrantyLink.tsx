import type { MouseEvent } from "react";
import { isPlainClick } from "../../../ui/controls/plainClick";

interface PremiumWarrantyLinkProps {
  /** Empty for a store without such a page. */
  href: string;
  /** Shows it in place. */
  onOpen?: () => void;
  className?: string;
}

export function PremiumWarrantyLink({ href, onOpen, className = "" }: PremiumWarrantyLinkProps) {
  if (!href) return null;
  const open = (click: MouseEvent) => {
    // In a tab of its own it is a page like any other.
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
