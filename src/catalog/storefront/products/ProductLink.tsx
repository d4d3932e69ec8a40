import type { MouseEvent, ReactNode } from "react";
import { isPlainClick } from "../../../ui/controls/plainClick";

interface ProductLinkProps {
  /** The product's address. If it is empty, a button is drawn instead of a link. */
  productUrl: string;
  open: () => void;
  className?: string;
  children: ReactNode;
}

/**
 * Opens the product on this page. With a modifier key held, the browser follows the address as it does for any link.
 */
export function ProductLink({ productUrl, open, className = "", children }: ProductLinkProps) {
  if (!productUrl) {
    return (
      <button type="button" onClick={open} className={`text-left ${className}`}>
        {children}
      </button>
    );
  }
  const follow = (click: MouseEvent) => {
    if (!isPlainClick(click)) return;
    click.preventDefault();
    open();
  };
  return (
    <a href={productUrl} draggable={false} onClick={follow} className={className}>
      {children}
    </a>
  );
}
