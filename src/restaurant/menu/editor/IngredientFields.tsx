import { X } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import { roundTo } from "../../../core/rules/rounding";
import type { RecipeIngredient } from "../../../goods/menu/gastronomyProfile";
import { isKeptInWholeUnits } from "../../../goods/stock/productWeightPricing";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { formatQuorviNumberInputValue } from "../../../ui/controls/numberInputFormatting";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { RowButton } from "../../../ui/controls/RowButton";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import { describeIngredient, getIngredientKey, type Ingredient } from "./ingredients";

interface IngredientFieldsProps {
  line: RecipeIngredient;
  /** Portions that come of the batch. */
  yieldQuantity: number;
  choices: readonly Ingredient[];
  /** The price of a unit at the last purchase; undefined if nobody knows it. */
  lastCost: number | undefined;
  isOpen: boolean;
  onToggle: () => void;
  onChange: (patch: Partial<RecipeIngredient>) => void;
  onRemove: () => void;
}

const writeAmount = (amount: number) => formatQuorviNumberInputValue(roundTo(amount, 3), { allowDecimal: true });

/** One line of a recipe: read as "Lomo de res, 0,25 kg", and corrected behind that. */
export function IngredientFields(props: IngredientFieldsProps) {
  const { line, yieldQuantity, choices, lastCost, isOpen, onToggle, onChange, onRemove } = props;
  const { quantity, conversionFactor, unit, unitCost } = line;
  const key = getIngredientKey(line);
  const chosen = choices.find((choice) => choice.key === key);
  const perPortion = quantity / yieldQuantity;
  return (
    <FoldedBlock
      title={chosen?.name ?? "Ingrediente que ya no está"}
      badge={`${writeAmount(quantity)} ${unit}${unitCost > 0 ? "" : " · sin costo"}`}
      isOpen={isOpen}
      onToggle={onToggle}
    >
      <div className="quorvi-field-row grid grid-cols-2 gap-3 sm:grid-cols-4">
        <BoundedNumberField
          label="Cantidad"
          min={0}
          max={100_000_000}
          decimals={4}
          isCount={isKeptInWholeUnits({}, chosen?.stock)}
          // After choosing an ingredient, people enter how much of it.
          autoFocus
          onFocus={({ target }) => target.select()}
          value={quantity}
          onChange={(typed) => onChange({ quantity: typed })}
        />
        <TypedTextField
          label="Unidad"
          maxLength={30}
          value={unit}
          read={(typed) => typed || "unidad"}
          onChange={(typed) => onChange({ unit: typed })}
        />
        <BoundedNumberField
          label="Conversión"
          min={0.000001}
          max={1_000_000}
          decimals={6}
          value={conversionFactor}
          onChange={(typed) => onChange({ conversionFactor: typed })}
        />
        <BoundedNumberField
          label="Costo base"
          min={0}
          max={1_000_000_000}
          decimals={4}
          isMoney
          value={unitCost}
          onChange={(typed) => onChange({ unitCost: typed })}
        />
      </div>
      <p className="text-muted text-small">
        Por porción: {writeAmount(perPortion)} {unit}, {formatMoney(perPortion * conversionFactor * unitCost)}.
        {lastCost !== undefined && lastCost !== unitCost && ` La última compra fue a ${formatMoney(lastCost)}.`}
      </p>
      <div className="flex gap-2">
        <QuorviSelect
          ariaLabel="Ingrediente de la receta"
          modalTitle="Ingrediente"
          placeholder="Elige otro ingrediente"
          options={choices.map(describeIngredient)}
          value={key}
          onChange={(chosenKey) => {
            const other = choices.find((choice) => choice.key === chosenKey);
            if (other) onChange({ groupId: other.groupId, componentId: other.componentId });
          }}
          className="min-w-0 flex-1"
        />
        <RowButton icon={X} name="Quitar ingrediente" onClick={onRemove} />
      </div>
    </FoldedBlock>
  );
}
