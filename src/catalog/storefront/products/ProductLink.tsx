import type { MouseEvent, ReactNode } from "react";
import { isPlainClick } from "../../../ui/controls/plainClick";

interface ProductLinkProps {
  /** Without one it is a button. */
  productUrl: string;
  open: () => void;
  className?: string;
  children: ReactNode;
}

/** Opens the product on this page. With a key held, the browser does with its address what it does with any other. */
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
