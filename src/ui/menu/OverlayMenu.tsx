import { type ButtonHTMLAttributes, type ComponentProps, type ReactNode, useRef, useState } from "react";
import { useBackLayer } from "../backLayer/useBackLayer";
import { OverlayPortal } from "../feedback/OverlayPortal";
import { useMenuKeys } from "../gestures/useMenuKeys";
import { useOutsidePress } from "../gestures/useOutsidePress";
import { FloatingMenu } from "./FloatingMenu";
import { placeUnderButton } from "./placeUnderButton";

interface OverlayMenuProps extends Omit<ButtonHTMLAttributes<HTMLButtonElement>, "children" | "onClick"> {
  /** Its back layer, with a priority above that of the page or dialog around it. */
  layer: { id: string; priority: number };
  label: string;
  /** The button's content. Its accessible name is the label. */
  button: ReactNode;
  /** Attributes by which other parts find the button and what it opens. */
  marks?: Readonly<Record<`data-${string}`, string>>;
  place?: ComponentProps<typeof FloatingMenu>["place"];
  /** The opened content. Its argument closes it. */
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
