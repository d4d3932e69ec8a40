/*
 * Collects the texts of a one-off cart line in a modal form and hands them to addManualItem on
 * submit. The inputs share one state object, in which both amounts stay plain text; the form
 * parses the sale price only to show the total at the bottom. Two store settings decide which
 * extras appear: a hint about old debts and the switch for made-to-order items.
 */
import { useState } from "react";
import { formatMoney, parseAmount } from "../../../core/rules/money";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { usePosShell } from "../../state/PosSaleProvider";
import { useCartActions } from "../useCartActions";
import type { TypedManualItem } from "./addManualCartItem";

/** Puts a one-off charge or a service into the cart. */
export function ManualItemDialog({ onClose }: { onClose: () => void }) {
  const { addManualItem } = useCartActions();
  // fiadosEnabled changes nothing in the data, it only shows the hint. With 20,000 typed as cost
  // and as sale price the difference is 0, so money that was already owed adds no profit.
  const { customOrdersEnabled, fiadosEnabled } = usePosShell(({ settings }) => settings);
  // The switch for madeToOrder is hidden while custom orders are off, so the value then stays
  // false unless it was set before. buildManualCartLine combines it with the setting once more.
  const [typed, setTyped] = useState<TypedManualItem>({ name: "", cost: "", salePrice: "", madeToOrder: false });
  // Merges into the object of the current render. Two calls from one handler would both start from
  // the same old object and the second would undo the first, so pass all changed fields in one
  // call.
  const change = (part: Partial<TypedManualItem>) => setTyped({ ...typed, ...part });
  return (
    <FormDialog
      tellsFaults
      onClose={onClose}
      onSubmit={() => addManualItem(typed)}
      submitLabel="Agregar al carrito"
      title="Registro manual"
      mobileFull
      maxWidth="sm:max-w-md"
      backLayerId="pos:manual-cart-item"
      backLayerPriority={910}
    >
      <p className="text-muted">
        Agrega un cobro temporal o servicio al carrito sin crear producto fijo ni afectar inventario.
      </p>
      <QuorviTextField
        required
        label="Nombre del ítem"
        autoComplete="off"
        autoFocus
        value={typed.name}
        onChange={({ target }) => change({ name: target.value })}
      />
      <div className="grid grid-cols-2 gap-3">
        <QuorviNumberField
          isMoney
          label="Costo"
          min={0}
          placeholder="0"
          value={typed.cost}
          onChange={({ target }) => change({ cost: target.value })}
        />
        <QuorviNumberField
          isMoney
          mustBePositive
          label="Venta"
          min={0}
          placeholder="0"
          value={typed.salePrice}
          onChange={({ target }) => change({ salePrice: target.value })}
        />
      </div>
      {fiadosEnabled && (
        <p className="text-muted text-small">
          ¿Ya te lo debían? Escribe lo mismo en «Costo» y en «Venta»: así no cuenta como ganancia.
        </p>
      )}
      {customOrdersEnabled && (
        <QuorviSwitch
          id="manual-cart-item-made-to-order"
          label="Este producto será por encargo"
          description="Al procesar la venta se creará el seguimiento del encargo. El registro manual no afectará el inventario."
          checked={typed.madeToOrder}
          onChange={({ target }) => change({ madeToOrder: target.checked })}
        />
      )}
      <p className="flex items-baseline justify-between gap-4">
        <span>Valor al carrito</span>
        <output className="font-semibold text-title tabular-nums">{formatMoney(parseAmount(typed.salePrice))}</output>
      </p>
    </FormDialog>
  );
}
