/*
 * Draws a centred icon, heading and optional text in place of a page's content, followed by
 * whatever the caller passes as children.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

interface NoticePageProps {
  /**
   * A component, not an element: it is renamed to Icon below because JSX reads a lowercase name as
   * an HTML tag.
   */
  icon: LucideIcon;
  title: string;
  text?: string;
  children?: ReactNode;
}

/** Stands where a page would be, and says why there is none. */
export function NoticePage({ icon: Icon, title, text, children }: NoticePageProps) {
  return (
    <section className="mx-auto flex min-h-full max-w-md flex-col items-center justify-center gap-3 p-6 text-center">
      <Icon size={32} strokeWidth={1.7} aria-hidden className="text-muted" />
      <h1 className="font-semibold text-title">{title}</h1>
      {text && <p className="text-muted">{text}</p>}
      {children}
    </section>
  );
}
