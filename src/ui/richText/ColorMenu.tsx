/*
 * Offers a fixed row of text colours and a picker for mixing another, inside a toolbar menu. A
 * press on a swatch reports its colour at once, while a mixed colour waits in a ref until the
 * picker closes. Both paths end in the same callback, and the current colour comes from the
 * parent, so nothing here remembers what was applied.
 */
import { useRef } from "react";
import { getSwatchContrastColor } from "../../core/rules/colours";
import { ColorPicker } from "../images/ColorPicker";
import { richTextPopoverLayout } from "./placeFloatingMenu";
import { ToolbarMenu, type ToolbarMenuProps } from "./ToolbarMenu";

const richTextColorSwatches = "#111827 #ef4444 #f97316 #f59e0b #22c55e #06b6d4 #2563eb #7c3aed #ec4899".split(" ");

interface ColorMenuProps extends ToolbarMenuProps {
  /**
   * Compared with the swatches as plain text: the same colour written as `rgb(...)` or in capitals
   * marks none of them.
   */
  current: string;
  onChoose: (color: string) => void;
}

export function ColorMenu({ current, onChoose, ...menu }: ColorMenuProps) {
  // A ref, since a change while mixing needs no new drawing of the menu. Until the picker reports
  // a colour, closing it applies nothing.
  const mixed = useRef("");
  return (
    <ToolbarMenu {...menu} title="Color del texto" layout={richTextPopoverLayout.color}>
      <div className="grid grid-cols-5">
        {richTextColorSwatches.map((color) => (
          <button
            key={color}
            type="button"
            role="menuitemradio"
            aria-checked={color === current}
            title={`Aplicar ${color}`}
            aria-label={`Aplicar color ${color}`}
            onClick={() => onChoose(color)}
            className="grid h-11 place-items-center rounded-control"
          >
            <span
              className={`grid size-8 place-items-center rounded-control border border-line font-bold ${color === current ? "outline-2 outline-ink outline-offset-2" : ""}`}
              style={{ background: color, color: getSwatchContrastColor(color) }}
            >
              A
            </span>
          </button>
        ))}
      </div>
      <ColorPicker
        label="Color del texto"
        previewLabel="Personalizar color"
        value={current}
        modalZIndex="z-10000"
        onChange={(color) => {
          mixed.current = color;
        }}
        // The colour is applied only now: doing so with each change would take the focus out of the picker.
        onClose={() => mixed.current && onChoose(mixed.current)}
        className="w-full pt-1"
        buttonClassName="w-full justify-start"
      />
    </ToolbarMenu>
  );
}
