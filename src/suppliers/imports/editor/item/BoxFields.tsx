/*
 * Edits the boxes, sizes and weights of the product in the product window. What is typed goes into
 * the product's draft through `changeImportItem`, and `planBoxes` derives the suggestion, the
 * fault and the partial box from that draft again. The derived values are shown but not written
 * back, so they follow each change of the fields they depend on. Each part selects its own piece
 * of the plan.
 */
import { QuorviNumberField } from "../../../../ui/controls/QuorviNumberField";
import { toFieldValue } from "../fieldValue";
import type { ImportPanel } from "../importPanel";
import { changeImportItem } from "../itemActions";
import { planBoxes } from "../itemDraft";
import { BoxSizeFields, ItemNumber, useItemDraft } from "./itemFields";

/** Edits how the product is packed. */
export function BoxFields({ panel }: { panel: ImportPanel }) {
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
        <UnitsPerBox panel={panel} />
        <ItemNumber allowDecimal panel={panel} field="boxWeightKg" label="Peso caja normal kg" />
        <FullBoxSize panel={panel} />
      </div>
      <PackingFault panel={panel} />
      <PartialBox panel={panel} />
    </section>
  );
}

interface PartProps {
  panel: ImportPanel;
}

function UnitsPerBox({ panel }: PartProps) {
  // Picks one value out of the plan instead of the plan itself. The store hook compares results by
  // identity, so selecting a newly built object would count as a change on each store update.
  const suggested = useItemDraft(panel, (draft) => planBoxes(draft).suggestedUnitsPerBox);
  // A suggestion of 0 gives no hint. The estimate doesn't fill in the field, so `unitsPerBox`
  // stays as it was typed.
  const hint = suggested ? `Estimación: ${suggested}` : undefined;
  return <ItemNumber panel={panel} field="unitsPerBox" label="Unidades por caja" hint={hint} />;
}

function FullBoxSize({ panel }: PartProps) {
  return (
    <BoxSizeFields
      box="caja normal"
      size={useItemDraft(panel, (draft) => draft.boxDimensionsCm)}
      onChange={(boxDimensionsCm) => changeImportItem(panel, { boxDimensionsCm })}
    />
  );
}

function PackingFault({ panel }: PartProps) {
  // An empty or undefined error renders nothing. The alert role lets screen readers announce a
  // fault that appears while somebody types.
  const fault = useItemDraft(panel, (draft) => planBoxes(draft).error);
  if (!fault) return null;
  return (
    <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
      {fault}
    </p>
  );
}

/** Edits the last box, when it isn't full. */
function PartialBox({ panel }: PartProps) {
  const units = useItemDraft(panel, (draft) => planBoxes(draft).partialBoxUnits);
  const hasPartialBox = useItemDraft(panel, (draft) => planBoxes(draft).hasPartialBox);
  const partialBox = useItemDraft(panel, (draft) => draft.partialBox);
  // `changeImportItem` receives whole top-level fields, so the nested object has to be rebuilt
  // here. Typing the weight "4" passes `{ ...partialBox, weightKg: "4" }`; without the spread the
  // dimensions would be lost.
  const change = (fields: Partial<typeof partialBox>) =>
    changeImportItem(panel, { partialBox: { ...partialBox, ...fields } });
  // Must stay below the hooks, because React needs the same hooks in each render. Measures typed
  // earlier aren't cleared here when the partial box disappears.
  if (!hasPartialBox) return null;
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
