import { type ReactNode, useLayoutEffect, useRef, useState } from "react";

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
      className={`flex items-center justify-center gap-3 px-4 py-1 text-small sm:min-h-9 sm:text-center ${TONES[tone]}`}
    />
  );
}

interface SlimStripProps extends Pick<StripProps, "tone" | "children"> {
  onClick: () => void;
}

/** A strip of the least height, all of which is a button. */
export function SlimStrip({ tone, ...button }: SlimStripProps) {
  return <button {...button} type="button" className={`w-full px-4 py-1 text-small ${TONES[tone]}`} />;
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

/** A strip that somebody can read and hide. Give it a key, so that the next text shows again. */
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

interface StripRoomProps {
  /** The page that lies below. */
  page: string;
  /** The strip's content; nothing while there is nothing to say. */
  children: ReactNode;
  /** Stands in place of a strip that has gone. */
  rest: string;
}

/**
 * Room for strips that come and go with the network. They move the page only once: the room stays until another page
 * opens, or somebody hides it.
 */
export function StripRoom({ page, children, rest }: StripRoomProps) {
  const room = useRef<HTMLDivElement>(null);
  const [last, setLast] = useState({ page, isOpen: false });
  const isOpen = Boolean(children) || (last.isOpen && last.page === page);
  if (last.isOpen !== isOpen || (isOpen && last.page !== page)) setLast({ page, isOpen });
  const followContent = () => room.current?.style.removeProperty("min-height");
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins with the room that is needed then
  useLayoutEffect(() => {
    const element = room.current;
    if (!element) return;
    followContent();
    // Measured to a fraction of a pixel, since setting a rounded height would change the size again.
    const observer = new ResizeObserver(() => {
      element.style.minHeight = `${element.getBoundingClientRect().height}px`;
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [page, isOpen]);
  if (!isOpen) return null;
  return (
    <div ref={room} onClickCapture={followContent} className="grid">
      {children || (
        <SlimStrip tone="calm" onClick={() => setLast({ page, isOpen: false })}>
          {rest} · <span className="font-semibold underline underline-offset-2">Ocultar</span>
        </SlimStrip>
      )}
    </div>
  );
}
