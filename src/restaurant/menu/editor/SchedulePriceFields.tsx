import type { ReactNode } from "react";
import { toggleListValue } from "../../../core/rules/listValues";
import { formatMoney } from "../../../core/rules/money";
import { restaurantPriceChannels, type SchedulePrice } from "../../../goods/menu/menuData";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { ChoiceSetting } from "../../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import { TimeField } from "../../settings/tasks/TimeField";

const KINDS: { value: SchedulePrice["kind"]; label: string }[] = [
  { value: "promotion", label: "Promoción" },
  { value: "happy_hour", label: "Happy hour" },
];

/** 0 is Sunday. */
const DAYS = [
  { value: 0, label: "D", name: "Domingo" },
  { value: 1, label: "L", name: "Lunes" },
  { value: 2, label: "M", name: "Martes" },
  { value: 3, label: "X", name: "Miércoles" },
  { value: 4, label: "J", name: "Jueves" },
  { value: 5, label: "V", name: "Viernes" },
  { value: 6, label: "S", name: "Sábado" },
];

interface SchedulePriceProps {
  rule: SchedulePrice;
  position: number;
  isOpen: boolean;
  onToggle: () => void;
  onChange: (patch: Partial<SchedulePrice>) => void;
  onRemove: () => void;
}

/** A price that comes and goes by itself. */
export function SchedulePriceFields({ rule, position, isOpen, onToggle, onChange, onRemove }: SchedulePriceProps) {
  const { label, badge, kind, price, enabled, startsOn, endsOn, start, end, priority, days, channels } = rule;
  return (
    <FoldedBlock
      title={label}
      badge={enabled ? `${formatMoney(price)} · ${start}–${end}` : "Inactiva"}
      isOpen={isOpen}
      onToggle={onToggle}
    >
      <TypedTextField
        label="Nombre"
        maxLength={80}
        value={label}
        read={(typed) => typed || `Horario ${position}`}
        onChange={(typed) => onChange({ label: typed })}
      />
      <div className="quorvi-field-row grid grid-cols-2 gap-3">
        <ChoiceSetting label="Tipo" value={kind} options={KINDS} onChange={(chosen) => onChange({ kind: chosen })} />
        <BoundedNumberField
          isMoney
          label="Precio final"
          min={0}
          max={1_000_000_000}
          value={price}
          onChange={(typed) => onChange({ price: typed })}
        />
        <LabelledField label="Inicio">
          <TimeField name={`Inicio de ${label}`} value={start} onChange={(time) => onChange({ start: time })} />
        </LabelledField>
        <LabelledField label="Fin">
          <TimeField name={`Fin de ${label}`} value={end} onChange={(time) => onChange({ end: time })} />
        </LabelledField>
      </div>
      <ChipGroup label="Días · vacío significa todos" columns="grid-cols-7">
        {DAYS.map(({ value, label: letter, name }) => (
          <ToggleChip
            key={value}
            name={name}
            isChosen={days.includes(value)}
            onToggle={() => onChange({ days: toggleListValue(days, value) })}
          >
            {letter}
          </ToggleChip>
        ))}
      </ChipGroup>
      <ChipGroup label="Canales · vacío significa todos" columns="grid-cols-2 sm:grid-cols-4">
        {restaurantPriceChannels.map(({ value, label: name }) => (
          <ToggleChip
            key={value}
            isChosen={channels.includes(value)}
            onToggle={() => onChange({ channels: toggleListValue(channels, value) })}
          >
            {name}
          </ToggleChip>
        ))}
      </ChipGroup>
      <div className="quorvi-field-row grid grid-cols-2 gap-3">
        <LabelledField label="Desde">
          <QuorviDateField
            ariaLabel="Desde"
            placeholder="Siempre"
            value={startsOn}
            onChange={(day) => onChange({ startsOn: day })}
          />
        </LabelledField>
        <LabelledField label="Hasta">
          <QuorviDateField
            ariaLabel="Hasta"
            placeholder="Siempre"
            min={startsOn}
            value={endsOn}
            onChange={(day) => onChange({ endsOn: day })}
          />
        </LabelledField>
        <TypedTextField
          label="Insignia pública"
          placeholder="Ej. 2 horas felices"
          maxLength={40}
          value={badge}
          read={(typed) => typed || label.slice(0, 40)}
          onChange={(typed) => onChange({ badge: typed })}
        />
        <BoundedNumberField
          label="Prioridad"
          min={0}
          max={100}
          value={priority}
          onChange={(typed) => onChange({ priority: typed })}
        />
      </div>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <QuorviCheckbox
          label="Activa"
          checked={enabled}
          onChange={({ target }) => onChange({ enabled: target.checked })}
        />
        <QuorviSecondaryButton aria-label="Quitar promoción" onClick={onRemove}>
          Quitar
        </QuorviSecondaryButton>
      </div>
    </FoldedBlock>
  );
}

interface ChipGroupProps {
  label: string;
  columns: string;
  children: ReactNode;
}

function ChipGroup({ label, columns, children }: ChipGroupProps) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-small">{label}</legend>
      <div className={`grid gap-1 ${columns}`}>{children}</div>
    </fieldset>
  );
}

interface ToggleChipProps {
  /** The field's name, if its visible text doesn't say it. */
  name?: string;
  isChosen: boolean;
  onToggle: () => void;
  children: ReactNode;
}

function ToggleChip({ name, isChosen, onToggle, children }: ToggleChipProps) {
  return (
    <button
      type="button"
      title={name}
      aria-label={name}
      aria-pressed={isChosen}
      onClick={onToggle}
      className="min-h-11 rounded-control border border-line bg-surface font-medium hover:border-ink aria-pressed:border-chosen aria-pressed:bg-chosen aria-pressed:text-on-chosen"
    >
      {children}
    </button>
  );
}
