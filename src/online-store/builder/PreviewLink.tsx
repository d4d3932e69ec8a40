/*
 * Opens `url` in a new tab that gets neither a handle on this window nor a referrer; callers
 * should pass a real address, since an empty one resolves to the current page.
 */
import type { ReactNode } from "react";

interface PreviewLinkProps {
  url: string;
  className?: string;
  children: ReactNode;
}

/** A link to the store as its buyers see it now. */
export function PreviewLink({ url, className = "", children }: PreviewLinkProps) {
  return (
    <a
      href={url}
      target="_blank"
      rel="noopener noreferrer"
      referrerPolicy="no-referrer"
      title="La tienda como la ven hoy los compradores"
      className={`inline-flex shrink-0 items-center justify-center gap-1.5 rounded-control px-3 font-medium hover:bg-surface-2 ${className}`}
    >
      {children}
    </a>
  );
}
