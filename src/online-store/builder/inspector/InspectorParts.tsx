import type { ReactNode } from "react";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import type { GivenOption } from "../../../ui/controls/selectOptions";
import { PremiumField } from "../controls/fields";
import { PremiumSegmentedControl } from "../controls/PremiumSegmentedControl";

interface CheckRowProps {
  id?: string;
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

export function CheckRow({ id, label, checked, onChange }: CheckRowProps) {
  return (
    <QuorviCheckbox
      id={id}
      label={<span className="font-normal text-small">{label}</span>}
      checked={checked}
      onChange={({ target }) => onChange(target.checked)}
      className="min-h-8! gap-2! pointer-coarse:min-h-11!"
    />
  );
}

interface SelectFieldProps {
  id?: string;
  label: string;
  value: string;
  options: readonly GivenOption[];
  onChange: (value: string) => void;
}

export function SelectField(props: SelectFieldProps) {
  return (
    <PremiumField isGroup label={props.label}>
      <BareSelect {...props} />
    </PremiumField>
  );
}

/** A choice without a visible label, for places where the context says what is chosen. */
export function BareSelect({ label, ...select }: SelectFieldProps) {
  return (
    <QuorviSelect
      {...select}
      ariaLabel={label}
      modalTitle={label}
      modalZIndex="z-[10020]"
      className="min-h-9! px-2.5! text-small! pointer-coarse:min-h-11!"
    />
  );
}

export interface Choice {
  value: string;
  label: string;
}

/** Lists the options in the order in which they are written. */
export const choicesOf = (labels: Readonly<Record<string, string>>): Choice[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

interface ChoiceFieldProps {
  label: string;
  /** Names the choice in a data attribute. */
  name?: string;
  value: string;
  options: readonly Choice[];
  onChange: (value: string) => void;
}

/** Two, four or eight options are shown in pairs, so that none stands alone in its row. */
export function ChoiceField({ label, name, value, options, onChange }: ChoiceFieldProps) {
  return (
    <PremiumField isGroup label={label}>
      <PremiumSegmentedControl
        label={name}
        columns={options.length % 3 === 0 ? 3 : 2}
        value={value}
        options={options}
        onChange={onChange}
      />
    </PremiumField>
  );
}

interface NoteProps {
  isWarning?: boolean;
  children: ReactNode;
}

/** Explains why something is as it is, or what to be careful about. */
export function Note({ isWarning = false, children }: NoteProps) {
  if (!isWarning) return <p className="text-caption text-muted">{children}</p>;
  return (
    <p role="status" className="rounded-control bg-warn-ground px-2.5 py-2 text-small text-warn">
      {children}
    </p>
  );
}
