import { EllipsisVertical, type LucideIcon } from "lucide-react";
import { type CSSProperties, type RefObject, useLayoutEffect, useRef, useState } from "react";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { useOutsidePress } from "../../ui/gestures/useOutsidePress";
import { placeActionsMenu } from "./actionsMenuPosition";

export interface MenuEntry {
  label: string;
  icon: LucideIcon;
  count?: number;
  /** Without it the entry isn't shown. */
  open: (() => void) | undefined;
  /** A line stands above it. */
  startsGroup?: boolean;
}

/** What an inventory seldom needs. Without entries there is no menu either. */
export function ActionsMenu({ label, entries }: { label: string; entries: readonly MenuEntry[] }) {
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const close = () => setIsOpen(false);
  useOutsidePress(box, isOpen, close);
  useMenuKeys(box);
  useBackLayer({ id: "inventory:actions-menu", label, isOpen, close });
  const shown = entries.filter(({ open }) => open);
  if (!shown.length) return null;
  return (
    <div ref={box}>
      <QuorviSecondaryButton
        icon={EllipsisVertical}
        title={label}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="w-11 px-0"
      />
      {isOpen && <OpenMenu label={label} entries={shown} box={box} onClose={close} />}
    </div>
  );
}

interface OpenMenuProps {
  label: string;
  entries: readonly MenuEntry[];
  box: RefObject<HTMLElement | null>;
  onClose: () => void;
}

function OpenMenu({ label, entries, box, onClose }: OpenMenuProps) {
  return (
    <div
      role="menu"
      aria-label={label}
      style={useMenuPlace(box)}
      className="fixed z-230 w-64 max-w-[calc(100vw-1.5rem)] overflow-y-auto rounded-card border border-line bg-surface p-1 shadow-lg"
    >
      {entries.map(({ label: name, icon: Icon, count = 0, open, startsGroup }, index) => (
        <button
          key={name}
          type="button"
          role="menuitem"
          onClick={() => {
            onClose();
            open?.();
          }}
          className={`flex min-h-11 w-full items-center gap-3 px-3 py-1.5 text-left hover:bg-surface-2 ${startsGroup && index > 0 ? "border-line border-t" : "rounded-control"}`}
        >
          <Icon size={18} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
          <span className="min-w-0 flex-1">{count > 0 ? `${name} (${count})` : name}</span>
        </button>
      ))}
    </div>
  );
}

function useMenuPlace(box: RefObject<HTMLElement | null>): CSSProperties {
  const [place, setPlace] = useState({ top: 96, left: 12, maxHeight: 480 });
  useLayoutEffect(() => {
    const measure = () => {
      const button = box.current?.firstElementChild?.getBoundingClientRect();
      const { innerWidth: viewportWidth, innerHeight: viewportHeight } = window;
      if (button) setPlace(placeActionsMenu({ viewportWidth, viewportHeight, button }));
    };
    measure();
    const listening = new AbortController();
    window.addEventListener("resize", measure, { signal: listening.signal });
    window.addEventListener("scroll", measure, { capture: true, passive: true, signal: listening.signal });
    return () => listening.abort();
  }, [box]);
  return place;
}
