import { type ReactNode, useState } from "react";

const TONES = { bad: "bg-bad-ground text-bad", warn: "bg-warn-ground text-warn", calm: "bg-surface-2 text-ink" };

interface StripProps {
  tone: keyof typeof TONES;
  children: ReactNode;
  "data-quorvi-sync-error"?: boolean;
}

/** One line above every screen, which takes its room from the screen and covers nothing. */
export function Strip({ tone, ...attributes }: StripProps) {
  return (
    <div
      {...attributes}
      role="status"
      className={`flex items-center justify-center gap-3 px-4 py-1 text-small sm:text-center ${TONES[tone]}`}
    />
  );
}

export function StripButton({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="-my-1 min-h-11 shrink-0 px-2 font-semibold underline underline-offset-2 sm:min-h-9"
    >
      {children}
    </button>
  );
}

/** For what somebody can read and put away: give it a key, so that the next text shows again. */
export function HidableStrip({ text }: { text: string }) {
  const [isHidden, setIsHidden] = useState(false);
  if (isHidden) return null;
  return (
    <Strip tone="warn">
      {text}
      <StripButton onClick={() => setIsHidden(true)}>Ocultar</StripButton>
    </Strip>
  );
}
