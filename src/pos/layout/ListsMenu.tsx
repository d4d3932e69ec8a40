import { ChevronDown, List, type LucideIcon } from "lucide-react";
import { useLayoutEffect, useRef, useState } from "react";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { useOutsidePress } from "../../ui/gestures/useOutsidePress";
import { placeListsMenu } from "./listsMenuPlacement";

export interface ListEntry {
  label: string;
  icon: LucideIcon;
  count?: number;
  open: () => void;
}

interface ListsMenuProps {
  label: string;
  entries: readonly ListEntry[];
  /** What waits for somebody; 0 shows nothing. */
  pendingCount?: number;
}

/** The lists that a cashier works from. */
export function ListsMenu({ label, entries, pendingCount = 0 }: ListsMenuProps) {
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const close = () => setIsOpen(false);
  useOutsidePress(box, isOpen, close);
  useMenuKeys(box);
  useBackLayer({ id: "pos:lists-menu", label, isOpen, close });
  return (
    <div ref={box}>
      <button
        type="button"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-pos-lists-button="true"
        data-quorvi-pos-top-control="true"
        onClick={() => setIsOpen(!isOpen)}
        className="relative inline-flex min-h-11 items-center gap-2 rounded-control border border-line bg-surface px-3 font-semibold hover:border-ink"
      >
        <List size={18} aria-hidden />
        <span data-quorvi-pos-top-control-label="true">{label}</span>
        <ChevronDown size={16} aria-hidden />
        {pendingCount > 0 && !isOpen && (
          <span
            data-quorvi-pos-lists-count="true"
            className="absolute -top-1.5 -right-1.5 grid h-5 min-w-5 place-items-center rounded-full bg-bad px-1 font-bold text-app text-caption tabular-nums motion-safe:animate-pulse"
          >
            {pendingCount > 99 ? "99+" : pendingCount}
          </span>
        )}
      </button>
      {isOpen && <Menu label={label} entries={entries} onClose={close} />}
    </div>
  );
}

interface MenuProps extends Pick<ListsMenuProps, "label" | "entries"> {
  onClose: () => void;
}

function Menu({ label, entries, onClose }: MenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState({ top: 72, left: undefined as number | undefined, width: 288 });
  useLayoutEffect(() => {
    const measure = () => {
      const button = menu.current?.parentElement?.querySelector("[data-quorvi-pos-lists-button]");
      const sideMenu = document.querySelector('[data-quorvi-app-sidebar="true"]');
      if (!button) return;
      setPlace(
        placeListsMenu({
          windowWidth: window.innerWidth,
          windowHeight: window.innerHeight,
          button: button.getBoundingClientRect(),
          sideMenuRight: Math.max(0, sideMenu?.getBoundingClientRect().right ?? 0),
        }),
      );
    };
    measure();
    window.addEventListener("resize", measure);
    window.addEventListener("scroll", measure, { capture: true, passive: true });
    return () => {
      window.removeEventListener("resize", measure);
      window.removeEventListener("scroll", measure, { capture: true });
    };
  }, []);
  return (
    <div
      ref={menu}
      role="menu"
      aria-label={label}
      data-quorvi-pos-lists-menu="true"
      style={place}
      className="fixed z-230 max-w-[calc(100vw-1.5rem)] rounded-card border border-line bg-surface p-1 shadow-lg"
    >
      {entries.map(({ label: name, icon: Icon, count = 0, open }) => (
        <button
          key={name}
          type="button"
          role="menuitem"
          onClick={() => {
            onClose();
            open();
          }}
          className="flex min-h-11 w-full items-center gap-3 rounded-control px-3 text-left hover:bg-surface-2"
        >
          <Icon size={18} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
          <span className="min-w-0 flex-1">{name}</span>
          {count > 0 && (
            <span className="rounded-full bg-ink px-2 font-bold text-app text-caption tabular-nums">{count}</span>
          )}
        </button>
      ))}
    </div>
  );
}
