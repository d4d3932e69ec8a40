/*
 * Supplies the building blocks of settings forms: a titled section, a number field, a choice and a
 * grid. None keeps state: values come in as props, and each edit goes out through `onChange` for
 * the caller to store and pass back.
 */
import type { ComponentProps, ReactNode, Ref } from "react";
import { LabelledField } from "../ui/controls/LabelledField";
import { QuorviNumberField } from "../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../ui/controls/QuorviSelect";
import { type NumberEntry, toNumberEntry } from "./settingsGroup";

interface SettingsBlockProps {
  title: string;
  text?: string;
  ref?: Ref<HTMLElement>;
  children: ReactNode;
}

/** Groups settings that belong together, one below the other. */
export function SettingsBlock({ title, text, ref, children }: SettingsBlockProps) {
  return (
    <section
      ref={ref}
      aria-label={title}
      className="flex min-w-0 flex-col gap-3 rounded-card border border-line bg-surface p-4"
    >
      <header>
        <h3 className="font-semibold">{title}</h3>
        {text && <p className="mt-1 text-muted text-small">{text}</p>}
      </header>
      {children}
    </section>
  );
}

interface NumberSettingProps extends Omit<ComponentProps<typeof QuorviNumberField>, "value" | "onChange"> {
  value: NumberEntry;
  onChange: (value: NumberEntry) => void;
}

/**
 * `value` reaches the field inside `field`. Typing "12" reports the number 12, while "", "1," and
 * "1.0" stay text, so unfinished input isn't rewritten under the cursor.
 */
export function NumberSetting({ onChange, ...field }: NumberSettingProps) {
  return <QuorviNumberField {...field} onChange={({ target }) => onChange(toNumberEntry(target.value))} />;
}

interface ChoiceSettingProps<Value extends string> {
  label: string;
  /** The title above the options, for labels that don't explain what they are for. */
  sheetTitle?: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
}

export function ChoiceSetting<Value extends string>(props: ChoiceSettingProps<Value>) {
  // Without a `sheetTitle`, the label also serves as the title above the options.
  const { label, sheetTitle = label, onChange, ...choice } = props;
  return (
    <LabelledField label={label}>
      <QuorviSelect
        {...choice}
        ariaLabel={label}
        modalTitle={sheetTitle}
        onChange={(value) => onChange(value as Value)}
      />
    </LabelledField>
  );
}

/** Places fields side by side, as many as there is space for. */
export function FieldGrid({ children }: { children: ReactNode }) {
  // Columns are at least 12rem wide, and the inner `min` lets one shrink in a narrower container
  // instead of overflowing it.
  return (
    <div className="quorvi-field-row grid grid-cols-[repeat(auto-fit,minmax(min(100%,12rem),1fr))] gap-3">
      {children}
    </div>
  );
}
