/*
 * Draws the two editors from which a division is put together: the list of named checks, with a
 * part or an amount where the strategy asks for one, and the selects that place each line on one
 * of those checks. Neither keeps state: an edit builds a new list or record and passes it whole to
 * onChange, and the owner has to pass it back before the screen changes. The ids of the checks
 * join the two editors, as the values of the selects and of the line record.
 */
import { Plus, Trash2 } from "lucide-react";
import { toText } from "../../core/rules/text";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { readProportion } from "./divideAccount";
import type { RestaurantAccount, SplitStrategy } from "./restaurantAccount";
import { addTarget, type TypedTarget } from "./typedTargets";

/**
 * Controlled by the owner, which holds the list between edits.
 */
interface SplitTargetsProps {
  /**
   * "proportion" and "amount" add a number field beside the name; with another strategy a row has
   * the name alone.
   */
  strategy: SplitStrategy;
  targets: readonly TypedTarget[];
  /**
   * Receives the complete new list, not the one check that changed.
   */
  onChange: (targets: TypedTarget[]) => void;
}

/** The checks of a division: whose each is, and the part or amount that it pays. */
export function SplitTargets({ strategy, targets, onChange }: SplitTargetsProps) {
  // Replaces one check by id and keeps the order and the other objects. It starts from the list of
  // this render, so several changes to a check in one event belong in a single call. With checks a
  // and b, a new name for b gives a as it was and a copy of b.
  const changeTarget = (id: string, changes: Partial<TypedTarget>) =>
    onChange(targets.map((target) => (target.id === id ? { ...target, ...changes } : target)));
  // Rows are keyed by id but numbered by place. Removing the first of three turns the second into
  // "Nombre cuenta 1" with its typed values intact. The last remaining check can't be removed, so
  // the list doesn't become empty here.
  return (
    <div className="flex flex-col gap-2">
      {targets.map((target, place) => (
        <div key={target.id} className="quorvi-field-row flex gap-2">
          <QuorviTextField
            label={`Nombre cuenta ${place + 1}`}
            placeholder={`Nombre cuenta ${place + 1}`}
            maxLength={80}
            className="min-w-0 flex-1"
            value={target.guestName}
            onChange={({ target: field }) => changeTarget(target.id, { guestName: field.value })}
          />
          {strategy === "proportion" && (
            <div className="w-24">
              <QuorviNumberField
                label="Partes"
                mustBePositive={readProportion(target, 0) > 0}
                isProposed
                value={target.proportion}
                onChange={({ target: field }) => changeTarget(target.id, { proportion: toText(field.value) })}
              />
            </div>
          )}
          {strategy === "amount" && (
            <div className="w-36">
              <QuorviNumberField
                label="Monto"
                placeholder="Monto"
                allowDecimal
                isMoney
                isProposed
                value={target.amount}
                onChange={({ target: field }) => changeTarget(target.id, { amount: toText(field.value) })}
              />
            </div>
          )}
          <QuorviSecondaryButton
            icon={Trash2}
            aria-label="Quitar cuenta"
            title="Quitar cuenta"
            disabled={targets.length === 1}
            onClick={() => onChange(targets.filter(({ id }) => id !== target.id))}
            className="px-3"
          />
        </div>
      ))}
      <QuorviSecondaryButton icon={Plus} onClick={() => onChange(addTarget(targets))}>
        Agregar cuenta
      </QuorviSecondaryButton>
    </div>
  );
}

/**
 * The options come from the checks being edited, so a check that was just added can be chosen
 * before anything is saved.
 */
interface LineChecksProps {
  lines: RestaurantAccount["lines"];
  targets: readonly TypedTarget[];
  /** The id of each line's check, by the line's id. */
  lineChecks: Readonly<Record<string, string>>;
  onChange: (lineChecks: Record<string, string>) => void;
}

/** The check on which each article stands. */
export function LineChecks({ lines, targets, lineChecks, onChange }: LineChecksProps) {
  // The value is the id and not the name, so two guests called Ana stay apart and renaming a check
  // keeps its lines. An empty name falls back to its place: "Ana" and "" are offered as "Ana" and
  // "Cuenta 2".
  const options = targets.map(({ id, guestName }, place) => ({
    value: id,
    label: guestName || `Cuenta ${place + 1}`,
  }));
  // A line goes to one check as a whole: 3 of an article can't be spread over two checks here.
  // Choosing again replaces the entry of that line and copies the others.
  return (
    <fieldset className="flex flex-col gap-2">
      <legend className="mb-2 font-semibold">Asigna cada artículo</legend>
      {lines.map(({ id, name, quantity }) => (
        <div key={id} className="grid grid-cols-2 items-center gap-3">
          <span>
            {quantity} × {name}
          </span>
          <QuorviSelect
            ariaLabel={`Cuenta de ${name}`}
            modalTitle={name}
            modalZIndex="z-310"
            placeholder="Seleccionar cuenta"
            value={lineChecks[id] ?? ""}
            onChange={(checkId) => onChange({ ...lineChecks, [id]: checkId })}
            options={options}
          />
        </div>
      ))}
    </fieldset>
  );
}
