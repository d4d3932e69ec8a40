/*
 * Provides the fields of the product window, each bound to one value of the product being edited.
 * `useItemDraft` reads that value from the store and `changeImportItem` writes the typed text
 * back, so the fields hold no state of their own here. The box size fields are the exception: they
 * know nothing of the panel and report a whole new size to their caller.
 */
import { useStore } from "zustand";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviBufferedTextarea } from "../../../../ui/controls/QuorviBufferedTextarea";
import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../../ui/controls/QuorviNumberField";
import { sanitizeImportDecimalInput } from "../../importNumbers";
import { toFieldValue } from "../fieldValue";
import type { ImportPanel } from "../importPanel";
import { changeImportItem } from "../itemActions";
import {
  IMPORT_ITEM_DEFAULTS,
  type ItemDraft,
  type ItemNumberField,
  type ItemTextField,
  type TypedBoxSize,
} from "../itemDraft";

/** Each field shows one value of the product that is being edited, and is redrawn only when that changes. */
interface FieldProps<Field> {
  panel: ImportPanel;
  field: Field;
  label: string;
}

/**
 * Falls back to the defaults when no product is being edited, so the fields can still render;
 * these have no id, hence the `Omit`. `select` should return a plain value or an object already in
 * the draft, since a new object would count as a change each time.
 */
export function useItemDraft<Part>(panel: ImportPanel, select: (draft: Omit<ItemDraft, "id">) => Part): Part {
  return useStore(panel.store, ({ itemEditing }) => select(itemEditing?.draft ?? IMPORT_ITEM_DEFAULTS));
}

export function ItemText({
  panel,
  field,
  ...input
}: FieldProps<ItemTextField> & { placeholder?: string; required?: boolean }) {
  return (
    <QuorviTextField
      {...input}
      autoComplete="off"
      value={useItemDraft(panel, (draft) => draft[field])}
      onChange={({ target }) => changeImportItem(panel, { [field]: target.value })}
    />
  );
}

export function ItemLongText({ panel, field, label, rows }: FieldProps<ItemTextField> & { rows: number }) {
  return (
    <LabelledField label={label}>
      <QuorviBufferedTextarea
        aria-label={label}
        rows={rows}
        value={useItemDraft(panel, (draft) => draft[field])}
        onChange={({ target }) => changeImportItem(panel, { [field]: target.value })}
      />
    </LabelledField>
  );
}

interface ItemNumberProps extends FieldProps<ItemNumberField> {
  placeholder?: string;
  hint?: string;
  allowDecimal?: boolean;
}

/**
 * The typed text is stored, not a number. `toFieldValue` turns the number 0 into an empty field,
 * which lets the placeholder show, but keeps a typed "0", because a non-empty text is truthy.
 */
export function ItemNumber({ panel, field, placeholder = "(Opcional)", ...input }: ItemNumberProps) {
  return (
    <QuorviNumberField
      {...input}
      placeholder={placeholder}
      value={toFieldValue(useItemDraft(panel, (draft) => draft[field]))}
      onChange={({ target }) => changeImportItem(panel, { [field]: target.value })}
    />
  );
}

/** Edits a price in dollars. Such prices have up to six decimals, after a comma or a point. */
export function ItemDollars({ panel, field, label }: FieldProps<ItemNumberField>) {
  // The text is sanitized before it reaches the store, so the field shows the sanitized text
  // rather than the raw input.
  return (
    <QuorviTextField
      label={label}
      inputMode="decimal"
      autoComplete="off"
      placeholder="(Opcional)"
      value={toFieldValue(useItemDraft(panel, (draft) => draft[field]))}
      onChange={({ target }) => changeImportItem(panel, { [field]: sanitizeImportDecimalInput(target.value) })}
    />
  );
}

interface BoxSizeProps {
  /** The kind of box: "caja normal" or "parcial". */
  box: string;
  size: TypedBoxSize;
  onChange: (size: TypedBoxSize) => void;
}

/**
 * The first part is the property of the size, the second the start of the label. The order here is
 * the order on screen.
 */
const SIDES = [
  ["length", "Largo"],
  ["width", "Ancho"],
  ["height", "Alto"],
] as const;

/**
 * Returns the three fields without a wrapper, so they become separate cells of the caller's grid.
 */
export function BoxSizeFields({ box, size, onChange }: BoxSizeProps) {
  // Copies the size and replaces one side: typing "20" as the height of `{ length: "40", width:
  // "30" }` reports all three, so the caller can store the result as it is.
  return SIDES.map(([side, name]) => (
    <QuorviNumberField
      key={side}
      allowDecimal
      label={`${name} ${box} cm`}
      placeholder="(Opcional)"
      value={toFieldValue(size[side])}
      onChange={({ target }) => onChange({ ...size, [side]: target.value })}
    />
  ));
}
