/*
 * Shows the costs of the import in the editor and how they are shared out among its products. The
 * chosen way of entering them decides whether one total or a list of separate amounts appears.
 * Every edit goes through changeCosts into the draft in the panel's store, and the fields read
 * their values back from there, so this tab holds no amounts of its own. Its only local state is
 * which allocation method is being explained.
 */
import { useState } from "react";
import { useStore } from "zustand";
import { QuorviNumberField } from "../../../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../../../ui/controls/QuorviSegmentedControl";
import { QuorviModal } from "../../../../ui/modal/QuorviModal";
import { ImportsDropdownSelect } from "../../ImportsDropdownSelect";
import {
  IMPORT_ALLOCATION_METHOD,
  type ImportAllocationMethod,
  type ImportCosts,
  importAllocationMethodLabels,
  type Typed,
} from "../../importRecord";
import { toFieldValue } from "../fieldValue";
import { changeImport } from "../importDraft";
import type { ImportPanel, ImportPartProps } from "../importPanel";

/**
 * The fields of the detailed form, in the order in which they are shown. `satisfies` rejects a
 * name that isn't a field of the costs, while `as const` keeps the exact names. The agency's total
 * isn't here because it belongs to the simple form.
 */
const DETAILED_COSTS = [
  ["serviceCostCop", "Servicio agente"],
  ["internationalFreightCop", "Flete internacional"],
  ["importTaxesCop", "Impuestos"],
  ["customsCop", "Aduana"],
  ["warehouseCop", "Bodega"],
  ["insuranceCop", "Seguro"],
  ["nationalTransportCop", "Transporte nacional"],
  ["hiddenReserveCop", "Resguardo"],
  ["otherCostsCop", "Otros"],
] as const satisfies [keyof ImportCosts, string][];

/** Edits what the import costs besides its goods. Each of the two ways to enter the costs keeps its own amounts. */
export function CostsTab({ panel }: ImportPartProps) {
  // Any value other than "simple", even a missing one, shows the detailed form. Switching changes
  // this field alone, which is why the amounts of the other form are still there on return.
  const mode = useStore(panel.store, ({ draft }) => draft.costs.costInputMode);
  return (
    <>
      <QuorviSegmentedControl
        aria-label="Forma de ingresar los costos"
        value={mode === "simple" ? "simple" : "detailed"}
        onChange={(costInputMode) => changeCosts(panel, { costInputMode })}
        options={[
          { value: "simple", label: "Simple" },
          { value: "detailed", label: "Detallado" },
        ]}
      />
      {mode === "simple" ? (
        <CostField
          panel={panel}
          field="agencyTotalCostCop"
          label="Costo total agencia"
          hint="Usa este campo cuando la agencia te da un costo total único para la importación."
        />
      ) : (
        <div className="grid grid-cols-2 items-end gap-4 sm:grid-cols-3">
          {DETAILED_COSTS.map(([field, label]) => (
            <CostField key={field} panel={panel} field={field} label={label} />
          ))}
        </div>
      )}
      <AllocationMethodField panel={panel} />
    </>
  );
}

/**
 * Lays the changed fields over the costs that are in the store at that moment, so typing the
 * insurance keeps the freight entered before it. Passing the changed fields alone would hand over
 * costs without the other amounts.
 */
function changeCosts(panel: ImportPanel, fields: Typed<ImportCosts>): void {
  changeImport(panel, { costs: { ...panel.store.getState().draft.costs, ...fields } });
}

interface CostFieldProps {
  panel: ImportPanel;
  field: keyof ImportCosts;
  label: string;
  hint?: string;
}

function CostField({ panel, field, ...texts }: CostFieldProps) {
  // Subscribes to its own amount only, so typing in one field doesn't render the others again.
  // What is typed goes into the draft as text, and saving normalizes it.
  const value = useStore(panel.store, ({ draft }) => draft.costs[field]);
  return (
    <QuorviNumberField
      {...texts}
      isPesos
      placeholder="(Opcional)"
      value={toFieldValue(value)}
      onChange={({ target }) => changeCosts(panel, { [field]: target.value })}
    />
  );
}

/**
 * The Record type makes the compiler demand a text for each allocation method, so a method added
 * later can't be left without an explanation.
 */
const ALLOCATION_METHOD_HELP: Record<ImportAllocationMethod, string> = {
  fob_value:
    "Reparte los costos según el valor de compra de cada producto. Es útil cuando la agencia cobra proporcional al valor declarado.",
  weight:
    "Reparte los costos según el peso total. Úsalo cuando el flete o la operación depende más del peso que del precio.",
  volume_cbm:
    "Reparte los costos según el volumen CBM. Es ideal para productos grandes o livianos que ocupan mucho espacio.",
  boxes: "Reparte los costos según la cantidad de cajas. Sirve cuando la agencia cobra por bulto o manejo de cajas.",
  units:
    "Reparte los costos por unidades. Funciona cuando todos los productos tienen tamaños y costos logísticos parecidos.",
  manual:
    "Usa el porcentaje manual definido en cada producto. Es para casos especiales donde tú decides el reparto exacto.",
};

/**
 * Follows the order of IMPORT_ALLOCATION_METHOD, so a method added there appears in the menu
 * without a change here.
 */
const ALLOCATION_METHODS = Object.values(IMPORT_ALLOCATION_METHOD).map((value) => ({
  value,
  label: importAllocationMethodLabels[value],
  help: ALLOCATION_METHOD_HELP[value],
}));

function AllocationMethodField({ panel }: { panel: ImportPanel }) {
  // May be missing in a draft. The menu then shows "fob_value", but the draft gets a method only
  // when somebody picks one.
  const method = useStore(panel.store, ({ draft }) => draft.costs.allocationMethod);
  // The method whose explanation is open, or undefined when the dialog is closed. It is kept apart
  // from the chosen method, so reading about "weight" doesn't change how the costs are shared out.
  const [explained, setExplained] = useState<ImportAllocationMethod>();
  return (
    <>
      <ImportsDropdownSelect
        label="Método de reparto"
        value={(method as ImportAllocationMethod | undefined) ?? "fob_value"}
        options={ALLOCATION_METHODS}
        onChange={(allocationMethod) => changeCosts(panel, { allocationMethod })}
        onHelp={setExplained}
      />
      {explained && (
        <QuorviModal
          isOpen
          onClose={() => setExplained(undefined)}
          title={importAllocationMethodLabels[explained]}
          maxWidth="sm:max-w-md"
        >
          <p>{ALLOCATION_METHOD_HELP[explained]}</p>
        </QuorviModal>
      )}
    </>
  );
}
