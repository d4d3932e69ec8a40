import { ChevronDown } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { SelectOptionList } from "./SelectOptionList";
import { SheetField, type SheetFieldSettings } from "./SheetField";
import { findSelectedOption, type GivenOption, normalizeSelectOptions, readOptionChildren } from "./selectOptions";
import { createValueChange, type ValueChange } from "./valueChange";

interface QuorviSelectProps extends SheetFieldSettings {
  value?: unknown;
  options?: readonly GivenOption[];
  onChange?: (value: string) => void;
  id?: string;
  name?: string;
  title?: string;
  ariaLabel?: string;
  wrapOptionLabels?: boolean;
}

/** A choice among many, made in a sheet with a search. */
export function QuorviSelect({
  value = "",
  options,
  onChange,
  placeholder = "Seleccionar",
  modalTitle = "Seleccionar opcion",
  wrapOptionLabels = false,
  ...field
}: QuorviSelectProps) {
  const choices = useMemo(() => normalizeSelectOptions(options), [options]);
  const selected = findSelectedOption(choices, value);
  return (
    <SheetField
      {...field}
      placeholder={placeholder}
      modalTitle={modalTitle}
      icon={ChevronDown}
      text={selected?.label ?? ""}
      isChosen={Boolean(value)}
    >
      {(close) => (
        <SelectOptionList
          options={choices}
          selected={selected}
          wrapLabels={wrapOptionLabels}
          onChoose={(option) => {
            onChange?.(option.value);
            close();
          }}
        />
      )}
    </SheetField>
  );
}

interface QuorviNativeSelectProps {
  children?: ReactNode;
  value?: unknown;
  onChange?: (change: ValueChange) => void;
  className?: string;
  disabled?: boolean;
  id?: string;
  name?: string;
  "aria-label"?: string;
  title?: string;
  placeholder?: string;
  modalTitle?: string;
  wrapOptionLabels?: boolean;
}

/** Takes the place of a select element in a form: the same options inside, the same change outside. */
export function QuorviNativeSelect({
  children,
  onChange,
  "aria-label": ariaLabel,
  modalTitle,
  ...props
}: QuorviNativeSelectProps) {
  const options = useMemo(() => readOptionChildren(children), [children]);
  return (
    <QuorviSelect
      {...props}
      ariaLabel={ariaLabel}
      modalTitle={modalTitle || ariaLabel || props.title || undefined}
      modalZIndex="z-[10020]"
      options={options}
      onChange={(value) => onChange?.(createValueChange(value, props))}
    />
  );
}
