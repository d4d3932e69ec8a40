/*
 * Draws a grid of buttons for adding nodes to the layout. A click hands the button's entry from a
 * fixed table to `onAdd`, and the caller decides where the new node goes. The component holds no
 * state.
 */
import {
  Columns3,
  Grid2x2,
  Image,
  Link,
  type LucideIcon,
  Minus,
  PanelTop,
  ShoppingBag,
  Space,
  SquareDashed,
  SquareMousePointer,
  TextInitial,
} from "lucide-react";
import { PanelButton } from "../controls/PanelButton";
import type { LayoutAddition } from "./layoutAdditions";

/**
 * `addition` is the same object on every click, so a receiver that changed it would change later
 * additions as well.
 */
interface Tool {
  id: string;
  label: string;
  icon: LucideIcon;
  addition: LayoutAddition;
}

/**
 * The order here is the order on screen, three to a row. Each `id` serves as the React key and as
 * the value of `data-premium-layout-add`, by which the tests find a button, so it has to be
 * unique. Flex and grid are both containers and differ only in `mode`.
 */
const TOOLS: readonly Tool[] = [
  { id: "section", label: "Sección", icon: PanelTop, addition: { nodeType: "section" } },
  { id: "flex", label: "Flex", icon: Columns3, addition: { nodeType: "container", mode: "flex" } },
  { id: "grid", label: "Grid", icon: Grid2x2, addition: { nodeType: "container", mode: "grid" } },
  { id: "text", label: "Texto", icon: TextInitial, addition: { nodeType: "element", kind: "text" } },
  { id: "image", label: "Imagen", icon: Image, addition: { nodeType: "element", kind: "image" } },
  { id: "link", label: "Enlace", icon: Link, addition: { nodeType: "element", kind: "link" } },
  { id: "divider", label: "Separador", icon: Minus, addition: { nodeType: "element", kind: "divider" } },
  { id: "spacer", label: "Espacio", icon: Space, addition: { nodeType: "element", kind: "spacer" } },
  {
    id: "productCollection",
    label: "Productos",
    icon: ShoppingBag,
    addition: { nodeType: "element", kind: "productCollection" },
  },
  { id: "slot", label: "Slot", icon: SquareDashed, addition: { nodeType: "element", kind: "slot" } },
  { id: "button", label: "Botón", icon: SquareMousePointer, addition: { nodeType: "element", kind: "button" } },
];

interface LayoutToolbarProps {
  disabled: boolean;
  onAdd: (addition: LayoutAddition) => void;
}

export function LayoutToolbar({ disabled, onAdd }: LayoutToolbarProps) {
  return (
    <fieldset aria-label="Agregar al diseño" data-premium-layout-toolbar="true" className="grid grid-cols-3 gap-1">
      {TOOLS.map(({ id, label, icon, addition }) => (
        <PanelButton
          key={id}
          icon={icon}
          disabled={disabled}
          onClick={() => onAdd(addition)}
          data-premium-layout-add={id}
          className="justify-start! gap-1! px-1! text-caption!"
        >
          <span className="truncate">{label}</span>
        </PanelButton>
      ))}
    </fieldset>
  );
}
