import { useMemo } from "react";
import { QuorviNumberField } from "../../../../ui/controls/QuorviNumberField";
import { toFieldValue } from "../fieldValue";
import type { ImportPanel } from "../importPanel";
import { changeImportItem } from "../itemActions";
import { planBoxes } from "../itemDraft";
import { BoxSizeFields, ItemNumber, useItemDraft } from "./itemFields";

/** How the product is packed. */
export function BoxFields({ panel }: { panel: ImportPanel }) {
  const quantity = useItemDraft(panel, (draft) => draft.quantity);
  const boxes = useItemDraft(panel, (draft) => draft.boxes);
  const unitsPerBox = useItemDraft(panel, (draft) => draft.unitsPerBox);
  const plan = useMemo(() => planBoxes({ quantity, boxes, unitsPerBox }), [quantity, boxes, unitsPerBox]);
  return (
    <section className="flex flex-col gap-4">
      <div>
        <h3 className="font-semibold">Cajas, medidas y peso</h3>
        <p className="text-muted text-small">
          Quorvi calcula las unidades por caja. Puedes corregirlas si el empaque real es diferente.
        </p>
      </div>
      <div className="grid grid-cols-2 items-start gap-4 sm:grid-cols-3">
        <ItemNumber panel={panel} field="boxes" label="Cajas" />
        <ItemNumber
          panel={panel}
          field="unitsPerBox"
          label="Unidades por caja"
          hint={plan.active ? `Estimación: ${plan.suggestedUnitsPerBox}` : undefined}
        />
        <ItemNumber allowDecimal panel={panel} field="boxWeightKg" label="Peso caja normal kg" />
        <BoxSizeFields
          box="caja normal"
          size={useItemDraft(panel, (draft) => draft.boxDimensionsCm)}
          onChange={(boxDimensionsCm) => changeImportItem(panel, { boxDimensionsCm })}
        />
      </div>
      {plan.error && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {plan.error}
        </p>
      )}
      {plan.hasPartialBox && <PartialBoxFields panel={panel} units={plan.partialBoxUnits} />}
    </section>
  );
}

function PartialBoxFields({ panel, units }: { panel: ImportPanel; units: number }) {
  const partialBox = useItemDraft(panel, (draft) => draft.partialBox);
  const change = (fields: Partial<typeof partialBox>) =>
    changeImportItem(panel, { partialBox: { ...partialBox, ...fields } });
  return (
    <section className="flex flex-col gap-4 rounded-card border border-line bg-surface-2 p-3">
      <div>
        <h4 className="font-semibold">Última caja parcial: {units} unidades</h4>
        <p className="text-muted text-small">
          Como trae menos unidades, registra sus medidas y peso reales para no alterar el cálculo logístico.
        </p>
      </div>
      <div className="grid grid-cols-2 items-end gap-4 sm:grid-cols-4">
        <QuorviNumberField
          allowDecimal
          label="Peso caja parcial kg"
          placeholder="(Opcional)"
          value={toFieldValue(partialBox.weightKg)}
          onChange={({ target }) => change({ weightKg: target.value })}
        />
        <BoxSizeFields
          box="parcial"
          size={partialBox.dimensionsCm}
          onChange={(dimensionsCm) => change({ dimensionsCm })}
        />
      </div>
    </section>
  );
}
