/*
 * Gives a section its frame, with a heading, an explanation and an optional action above the
 * content, and offers a matching box for error messages.
 */
import type { ReactNode } from "react";

interface AccessBlockProps {
  title: string;
  text: string;
  /** A button beside the title. */
  action?: ReactNode;
  children: ReactNode;
}

export function AccessBlock({ title, text, action, children }: AccessBlockProps) {
  return (
    <section aria-label={title} className="flex min-w-0 flex-col gap-4">
      <header>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
          <h2 className="grow basis-[12rem] font-semibold">{title}</h2>
          {action}
        </div>
        <p className="mt-1 text-muted text-small">{text}</p>
      </header>
      {children}
    </section>
  );
}

/**
 * With an empty `text` the expression yields that empty string, which React renders as nothing, so
 * callers can pass it unconditionally.
 */
export function AccessError({ text }: { text: string }) {
  return (
    text && (
      <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
        {text}
      </p>
    )
  );
}
