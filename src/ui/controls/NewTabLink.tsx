import { ExternalLink } from "lucide-react";

interface NewTabLinkProps {
  href: string;
  className?: string;
  children: string;
}

/** A second button that leads out of the application, which stays as it is. */
export function NewTabLink({ href, className = "", children }: NewTabLinkProps) {
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className={`inline-flex min-h-11 items-center justify-center gap-2 rounded-control border border-line bg-surface px-4 py-2 font-semibold hover:border-ink ${className}`}
    >
      <ExternalLink size={18} aria-hidden className="shrink-0" />
      {children}
    </a>
  );
}
