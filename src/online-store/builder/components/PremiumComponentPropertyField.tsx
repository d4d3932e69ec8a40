import { RotateCcw } from "lucide-react";
import { useState } from "react";
import type { PremiumComponentProperty, PremiumComponentValue } from "../../../store-design/componentProperties";
import { colorOf, linkOf } from "../../../store-design/settingReaders";
import { ColorPicker } from "../../../ui/images/ColorPicker";
import { FIELD } from "../controls/fields";
import { useKeptTyping } from "../controls/useKeptTyping";
import { BareSelect, CheckRow, Note } from "../inspector/InspectorParts";

interface PremiumComponentPropertyFieldProps {
  definition: PremiumComponentProperty;
  value: PremiumComponentValue;
  /** True when the edited variant or use has a value of its own. */
  overridden: boolean;
  onChange: (value: PremiumComponentValue) => void;
  onReset: () => void;
  /** Keeps the element ids apart when the same property is shown for a variant and for a use. */
  idScope?: string;
}

/** The field for one property that variants and uses of a component can set. */
export function PremiumComponentPropertyField(props: PremiumComponentPropertyFieldProps) {
  const { definition, value, overridden, onChange, onReset, idScope = "instance" } = props;
  const { label, type, options } = definition;
  const id = `premium-component-property-${idScope}-${definition.id}`;
  return (
    <div className="min-w-0">
      <div className="mb-1 flex min-h-5 items-center justify-between gap-2">
        {type === "boolean" ? (
          <CheckRow id={id} label={label} checked={value === true} onChange={onChange} />
        ) : (
          <label htmlFor={id} className="min-w-0 truncate font-medium text-caption text-muted">
            {label}
          </label>
        )}
        {overridden && (
          <button
            type="button"
            aria-label={`Restablecer ${label}`}
            onClick={onReset}
            className="inline-flex shrink-0 items-center gap-1 rounded-[4px] text-caption underline-offset-2 hover:underline"
          >
            <RotateCcw size={12} aria-hidden /> Restablecer
          </button>
        )}
      </div>
      {type === "select" && (
        <BareSelect
          id={id}
          label={label}
          value={String(value)}
          options={options.map((option) => ({ value: option.id, label: option.label }))}
          onChange={onChange}
        />
      )}
      {type !== "select" && type !== "boolean" && (
        <TypedValue id={id} definition={definition} value={value} onChange={onChange} />
      )}
    </div>
  );
}

interface TypedValueProps extends Pick<PremiumComponentPropertyFieldProps, "definition" | "value" | "onChange"> {
  id: string;
}

/**
 * Every change makes a new version of the component or of one use, so a value is only passed on once the field is left.
 * If the value changes elsewhere meanwhile, the typed text is dropped.
 */
function TypedValue({ id, definition, value, onChange }: TypedValueProps) {
  const { label, type, min, max, maxLength } = definition;
  const [typed, setTyped] = useState<{ text: string; over: PremiumComponentValue }>();
  const [refused, setRefused] = useState("");
  const text = typed?.over === value ? typed.text : String(value);
  const leave = () => {
    if (!typed) return;
    setTyped(undefined);
    const next = readTyped(definition, text);
    setRefused(next === undefined ? text : "");
    if (next !== undefined && next !== value) onChange(next);
  };
  const field = {
    id,
    maxLength: type === "text" ? maxLength : undefined,
    autoComplete: "off",
    value: text,
    onChange: ({ target }: { target: { value: string } }) => setTyped({ text: target.value, over: value }),
    onBlur: leave,
  };
  return (
    <>
      <div className="flex min-w-0 gap-1.5">
        {type === "color" && <Swatch label={`Selector de color para ${label}`} value={text} onChange={onChange} />}
        {String(value).includes("\n") ? (
          <textarea {...field} rows={3} className={`resize-y py-2 ${FIELD}`} />
        ) : (
          <input
            {...field}
            type={type === "number" ? "number" : "text"}
            inputMode={type === "url" ? "url" : undefined}
            min={type === "number" ? min : undefined}
            max={type === "number" ? max : undefined}
            onKeyDown={({ key, currentTarget }) => key === "Enter" && currentTarget.blur()}
            className={FIELD}
          />
        )}
      </div>
      {refused && (
        <div className="mt-1.5">
          <Note isWarning>
            {type === "color"
              ? `«${refused}» no es un color. Escríbelo como #2563eb o rgb(37, 99, 235).`
              : `«${refused}» no es un destino. Empieza por https://, /, #, mailto: o tel:`}
          </Note>
        </div>
      )}
    </>
  );
}

const readLink = linkOf(undefined);
const readColor = colorOf(undefined);

/** Returns undefined for a text that isn't a valid value. */
function readTyped({ type, defaultValue }: PremiumComponentProperty, text: string): PremiumComponentValue | undefined {
  if (type === "number") return Number.isFinite(Number(text)) ? Number(text) : defaultValue;
  if (type === "url") return text.trim() ? readLink(text) : "";
  return type === "color" ? readColor(text) : text;
}

/** A colour is chosen by dragging, so it is passed on when the hand rests. */
function Swatch({ label, value, onChange }: { label: string; value: string; onChange: (color: string) => void }) {
  const { text, type, leave } = useKeptTyping(value, onChange);
  return (
    <ColorPicker
      label={label}
      value={/^#[\da-f]{6}$/i.test(text) ? text : "#111827"}
      onChange={type}
      onClose={leave}
      modalZIndex="z-[10020]"
      buttonClassName="min-h-9! min-w-9! p-1! pointer-coarse:min-h-11! pointer-coarse:min-w-11!"
    />
  );
}
