/*
 * Draws the formatting bar of a text editor and turns presses into changes of the text. The look
 * of the buttons follows from `style`, which the parent hands in, so a press shows only once the
 * parent passes a new style. Plain commands go through `edit`, which supplies the editable
 * element, while the link button calls `onLink`. Colour, font and size open a menu first, and the
 * choice made there closes it and goes through `edit` as well. The one thing kept here is which
 * menu is open and the button it belongs to.
 */
import {
  Bold,
  Italic,
  Link,
  List,
  ListChecks,
  ListOrdered,
  type LucideIcon,
  RemoveFormatting,
  Strikethrough,
  TextAlignCenter,
  TextAlignEnd,
  TextAlignJustify,
  TextAlignStart,
  Underline,
} from "lucide-react";
import { type ComponentProps, useState } from "react";
import { DARK_INK, getSwatchContrastColor, normalizeHexColor } from "../../core/rules/colours";
import { findRichTextFont, richTextFontOptions, richTextFontSizeOptions } from "../../core/rules/richText/fonts";
import { ColorMenu } from "./ColorMenu";
import { OptionMenu } from "./OptionMenu";
import { richTextPopoverLayout } from "./placeFloatingMenu";
import { keepFocusInText } from "./ToolbarMenu";
import {
  getPixelSize,
  isFormatCommand,
  runTextCommand,
  setTextColor,
  setTextFont,
  setTextSize,
  type TextCommand,
  type TypingStyle,
} from "./textCommands";

interface RichTextToolbarProps {
  style: TypingStyle;
  /**
   * The commands act on the document's selection, so whoever supplies this has to bring focus and
   * selection back to the text before calling `change`. The `edit` of `useTextEditing` does so.
   */
  edit: (change: (area: HTMLElement) => void) => void;
  /**
   * Adds the font and size buttons. The colour button is there either way.
   */
  typographyTools: boolean;
  onLink: () => void;
}

/**
 * The order here is the order on screen. Each command is also the React key of its button, so none
 * may appear twice. "link" is no `TextCommand`: the click handler has to split it off before
 * `runTextCommand` gets the rest.
 */
const TOOLS: { label: string; icon: LucideIcon; command: TextCommand | "link" }[] = [
  { label: "Negrilla", icon: Bold, command: "bold" },
  { label: "Cursiva", icon: Italic, command: "italic" },
  { label: "Subrayado", icon: Underline, command: "underline" },
  { label: "Tachado", icon: Strikethrough, command: "strikeThrough" },
  { label: "Enlace", icon: Link, command: "link" },
  { label: "Viñetas", icon: List, command: "insertUnorderedList" },
  { label: "Checklist", icon: ListChecks, command: "checklist" },
  { label: "Lista numerada", icon: ListOrdered, command: "insertOrderedList" },
  { label: "Alinear izquierda", icon: TextAlignStart, command: "justifyLeft" },
  { label: "Centrar", icon: TextAlignCenter, command: "justifyCenter" },
  { label: "Alinear derecha", icon: TextAlignEnd, command: "justifyRight" },
  { label: "Justificar", icon: TextAlignJustify, command: "justifyFull" },
  { label: "Limpiar formato", icon: RemoveFormatting, command: "removeFormat" },
];

/**
 * Taken from the layouts, so a name without a layout doesn't compile.
 */
type MenuName = keyof typeof richTextPopoverLayout;

export function RichTextToolbar({ style, edit, typographyTools, onLink }: RichTextToolbarProps) {
  // One state for the three menus, so at most one is open. The opener is kept as an element
  // because the menu is given it as its anchor.
  const [menu, setMenu] = useState<{ name: MenuName; opener: HTMLElement }>();
  const close = () => setMenu(undefined);
  // The setters passed in take no element: they work on the selection, which is why they still
  // have to run inside `edit`.
  const choose = (change: () => void) => {
    close();
    edit(change);
  };
  // The data attribute makes `ToolbarMenu` count a press on these buttons as inside. Without it,
  // the press would close the menu as an outside one, and the click that follows would open it
  // again.
  const describeMenu = (name: MenuName): ToolProps => ({
    "aria-haspopup": "menu",
    "aria-expanded": menu?.name === name,
    "data-rich-text-menu": "true",
    // With the colour menu open, its own button closes it, while the font button switches straight
    // to the font menu.
    onClick: ({ currentTarget }) => setMenu(menu?.name === name ? undefined : { name, opener: currentTarget }),
  });

  // The plain style has an empty colour, and the swatch needs a real one to compute the contrast
  // of its letter.
  const color = normalizeHexColor(style.foreColor) || DARK_INK;
  const font = findRichTextFont(style.fontName) ?? richTextFontOptions[0];
  // Undefined for a size that isn't offered. An empty `fontSize` gives place 0 - 2 = -2 and so no
  // size: the button then reads "Normal", and the menu marks 16px.
  const size = richTextFontSizeOptions.find(({ value }) => value === getPixelSize(style));
  // Commands that aren't on or off pass undefined as `aria-pressed`, which leaves the attribute
  // out, so they aren't announced as toggles. A menu is mounted when it opens and unmounted when
  // it closes, so it keeps no state of its own between two openings.
  return (
    <div
      role="toolbar"
      aria-label="Formato"
      data-quorvi-preserve-keyboard="true"
      onMouseDown={keepFocusInText}
      // On a phone it is a single row, which fades where it continues.
      className="quorvi-editor-toolbar flex gap-0.5 overflow-x-auto overscroll-x-contain rounded-control bg-surface-2 p-0.5 max-sm:mask-r-from-85% max-sm:pr-8 sm:flex-wrap"
    >
      {TOOLS.map(({ label, icon: Icon, command }) => (
        <Tool
          key={command}
          label={label}
          aria-pressed={isFormatCommand(command) ? style[command] : undefined}
          onClick={() => (command === "link" ? onLink() : edit((area) => runTextCommand(area, command)))}
        >
          <Icon size={18} strokeWidth={2} aria-hidden />
          {command === "link" && "Link"}
        </Tool>
      ))}
      <Tool {...describeMenu("color")} label="Cambiar color del texto" title="Color del texto">
        <span
          className="grid size-6 place-items-center rounded-[6px] border border-line font-bold"
          style={{ background: color, color: getSwatchContrastColor(color) }}
        >
          A
        </span>
      </Tool>
      {typographyTools && (
        <>
          <Tool {...describeMenu("font")} label="Fuente">
            <span style={{ fontFamily: font?.stack }}>{font?.label}</span>
          </Tool>
          <Tool {...describeMenu("size")} label="Tamaño de texto">
            {size?.label ?? "Normal"}
          </Tool>
        </>
      )}
      {menu?.name === "color" && (
        <ColorMenu
          opener={menu.opener}
          current={color}
          onChoose={(chosen) => choose(() => setTextColor(chosen))}
          onClose={close}
        />
      )}
      {menu?.name === "font" && (
        <OptionMenu
          opener={menu.opener}
          title="Tipografia"
          layout={richTextPopoverLayout.font}
          options={richTextFontOptions.map(({ stack, label }) => ({
            value: stack,
            label,
            style: { fontFamily: stack },
          }))}
          current={font?.stack}
          onChoose={(stack) => choose(() => setTextFont(stack))}
          onClose={close}
        />
      )}
      {menu?.name === "size" && (
        <OptionMenu
          opener={menu.opener}
          title="Tamaño"
          layout={richTextPopoverLayout.size}
          options={richTextFontSizeOptions.map((option) => ({
            ...option,
            hint: option.value,
            style: { fontSize: option.value },
          }))}
          current={size?.value ?? "16px"}
          onChoose={(chosen) => choose(() => setTextSize(chosen))}
          onClose={close}
        />
      )}
    </div>
  );
}

/**
 * JSX accepts any attribute with a hyphen, but the object literal in `describeMenu` is checked,
 * and needs the name declared.
 */
interface ToolProps extends ComponentProps<"button"> {
  "data-rich-text-menu"?: "true";
}

/**
 * What stands before the spread can be replaced by the caller: the colour button has a `title`
 * that differs from its label. The class comes after it, so a `className` passed in has no effect.
 */
function Tool({ label, children, ...button }: ToolProps & { label: string }) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      {...button}
      className="flex h-9 min-w-9 shrink-0 items-center justify-center gap-1 rounded-[6px] px-2 font-medium text-small hover:bg-line aria-expanded:bg-line aria-pressed:bg-chosen aria-pressed:text-on-chosen pointer-coarse:h-11 pointer-coarse:min-w-11"
    >
      {children}
    </button>
  );
}
