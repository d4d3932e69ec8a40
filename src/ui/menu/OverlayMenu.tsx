import { type ButtonHTMLAttributes, type ComponentProps, type ReactNode, useRef, useState } from "react";
import { useBackLayer } from "../backLayer/useBackLayer";
import { OverlayPortal } from "../feedback/OverlayPortal";
import { useMenuKeys } from "../gestures/useMenuKeys";
import { useOutsidePress } from "../gestures/useOutsidePress";
import { FloatingMenu } from "./FloatingMenu";
import { placeUnderButton } from "./placeUnderButton";

interface OverlayMenuProps extends Omit<ButtonHTMLAttributes<HTMLButtonElement>, "children" | "onClick"> {
  /** Of its back layer, above that of the page or the dialog it stands in. */
  layer: { id: string; priority: number };
  label: string;
  /** What the button shows; it is called by its label. */
  button: ReactNode;
  /** By which others find the button and what it opens. */
  marks?: Readonly<Record<`data-${string}`, string>>;
  place?: ComponentProps<typeof FloatingMenu>["place"];
  /** What it opens, given the way to close it. */
  children: (close: () => void) => ReactNode;
}

/** A button and the list that it opens, drawn at the end of the page: the dialog that it stands in would cut it off. */
export function OverlayMenu({
  layer,
  label,
  button,
  marks,
  place = placeUnderButton,
  children,
  ...attributes
}: OverlayMenuProps) {
  const [opener, setOpener] = useState<HTMLButtonElement | null>(null);
  const list = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  useOutsidePress((target) => Boolean(opener?.contains(target) || list.current?.contains(target)), isOpen, close);
  useMenuKeys(list, isOpen, opener ?? undefined);
  useBackLayer({ ...layer, label, isOpen, close });
  return (
    <>
      <button
        {...attributes}
        {...marks}
        ref={setOpener}
        type="button"
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        onClick={() => setIsOpen(!isOpen)}
      >
        {button}
      </button>
      {isOpen && opener && (
        <OverlayPortal>
          <FloatingMenu {...marks} aria-label={label} opener={opener} place={place} zIndex="z-600" className="w-64">
            <div ref={list}>{children(close)}</div>
          </FloatingMenu>
        </OverlayPortal>
      )}
    </>
  );
}
