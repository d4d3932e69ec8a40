/*
 * Gives the sections and notes of the shipping panel one common look. Both parts only arrange what
 * they are given and hold no state.
 */
import type { ReactNode } from "react";
import { STATUS_TONES, type StatusTone } from "../../ui/controls/statusTones";

interface PanelSectionProps {
  /**
   * Serves as the heading and also as the section's accessible name, so it must be plain text.
   */
  title: string;
  /** A button or text at the end of the title's line. */
  action?: ReactNode;
  children: ReactNode;
}

export function PanelSection({ title, action, children }: PanelSectionProps) {
  return (
    <section aria-label={title} className="flex min-w-0 flex-col gap-3">
      <div className="flex items-center justify-between gap-3">
        <h3 className="font-semibold">{title}</h3>
        {action}
      </div>
      {children}
    </section>
  );
}

interface PanelNoteProps {
  /**
   * Picks the colours from STATUS_TONES. Without it the note has a neutral ground.
   */
  tone?: StatusTone;
  title?: ReactNode;
  /**
   * Needed only for notes that screen readers should announce when they appear; without it the
   * note is ordinary text.
   */
  role?: "status" | "alert";
  children?: ReactNode;
}

/** Tells the person something that matters for the next step. */
export function PanelNote({ tone, title, role, children }: PanelNoteProps) {
  return (
    <div
      role={role}
      className={`flex min-w-0 flex-col gap-1 rounded-control px-3 py-2 text-small ${tone ? STATUS_TONES[tone] : "bg-surface-2"}`}
    >
      {title && <p className="font-semibold text-body">{title}</p>}
      {children}
    </div>
  );
}
