import { useState } from "react";
import { formatMoney, parseAmount } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { formatWeightQuantity, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import {
  buildCashOnDeliveryOrderEdit,
  type CashOnDeliveryEditDraft,
  computeCashOnDeliveryEditTotals,
} from "../../pos/commit/corrections/cashOnDeliveryEdit";
import {
  buildCashOnDeliveryEditForm,
  updateCashOnDeliveryEditLine,
} from "../../pos/commit/corrections/cashOnDeliveryEditForm";
import { getCartItemDiscountLabel } from "../../sales/records/cartLinePrice";
import { getOrderAccountingChipLabel, getOrderDeliveryChipLabel } from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { SaleItem } from "../../sales/records/saleItems";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { AmountLine } from "../../ui/AmountLine";
import { QuantityStepper } from "../../ui/controls/QuantityStepper";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { TypedNumberField } from "../../ui/controls/TypedNumberField";
import { CopyableOrderNumber } from "../../ui/feedback/CopyableText";
import { FormDialog } from "../../ui/modal/FormDialog";
import { beginOrderEdit, type OrderEdit, type OrderEditShell, saveCashOnDeliveryOrderEdit } from "./saveOrderEdit";

interface CashOnDeliveryEditDialogProps {
  /** The order as it was when the dialog opened. If it was changed elsewhere since, it isn't overwritten. */
  entry: OrderListEntry;
  shell: OrderEditShell;
  onClose: () => void;
}

/** Changes an order that is paid at the door, for those who don't change it in the cart. */
export default function CashOnDeliveryEditDialog({ entry, shell, onClose }: CashOnDeliveryEditDialogProps) {
  const [edit, setEdit] = useState(() => beginOrderEdit(entry, buildCashOnDeliveryEditForm(entry)));
  const [isSaving, setIsSaving] = useState(false);
  const { order, draft } = edit;
  const change = (fields: Partial<CashOnDeliveryEditDraft>) => setEdit(beginOrderEdit(order, { ...draft, ...fields }));
  const save = async () => {
    if (isSaving) return;
    setIsSaving(true);
    const isSaved = await saveCashOnDeliveryOrderEdit(shell, edit).finally(() => setIsSaving(false));
    if (isSaved) onClose();
  };
  return (
    <FormDialog
      title="Editar pedido contra entrega"
      submitLabel="Guardar pedido"
      backLayerId="orders:edit"
      backLayerLabel="Editar pedido"
      backLayerPriority={940}
      maxWidth="sm:max-w-2xl"
      mobileFull
      isSaving={isSaving}
      onSubmit={save}
      onClose={() => !isSaving && onClose()}
    >
      <p className="rounded-control bg-surface-2 px-3 py-2 text-muted text-small">
        Esta edición actualiza el pedido original y reserva de stock. No crea venta ni afecta finanzas hasta completar
        entrega.
      </p>
      <section>
        <h3 className="text-muted text-small">Pedido</h3>
        <CopyableOrderNumber
          as="p"
          value={firstText(order.orderNumber, order.id)}
          showNotification={shell.actions.showNotification}
          className="font-semibold text-input tabular-nums wrap-anywhere"
        />
        <p className="text-muted text-small">
          Estado: {getOrderDeliveryChipLabel(order)} · {getOrderAccountingChipLabel(order)}
        </p>
      </section>
      <ul className="border-line border-t">
        {draft.items.map((line, index) => (
          <EditedLine
            // biome-ignore lint/suspicious/noArrayIndexKey: lines neither move nor go, and two can be of one product
            key={index}
            line={line}
            onChange={(changed) => change({ items: updateCashOnDeliveryEditLine(draft.items, index, changed) })}
          />
        ))}
      </ul>
      <Charges edit={edit} onChange={change} />
      <Totals edit={edit} />
    </FormDialog>
  );
}

interface EditedLineProps {
  line: SaleItem;
  onChange: (change: Partial<Pick<SaleItem, "quantity" | "price">>) => void;
}

function EditedLine({ line, onChange }: EditedLineProps) {
  const name = line.name || "Producto";
  return (
    <li className="flex flex-wrap items-end justify-between gap-x-4 gap-y-2 border-line border-b py-3">
      <div className="min-w-48 flex-1 self-center">
        <p className="font-medium wrap-anywhere">{name}</p>
        {[line.variantName, getCartItemDiscountLabel(line)].filter(Boolean).map((text) => (
          <p key={text} className="text-muted text-small">
            {text}
          </p>
        ))}
      </div>
      <div className="flex items-end gap-3 max-sm:w-full max-sm:justify-between">
        {isWeightPricedProduct(line) ? (
          // Another weight means another price, so the goods have to be weighed again.
          <p className="py-3 tabular-nums">{formatWeightQuantity(line.weightQuantity, line.weightPricingUnit)}</p>
        ) : (
          <QuantityStepper
            name={name}
            quantity={line.quantity}
            min={1}
            onChange={(quantity) => onChange({ quantity })}
          />
        )}
        <div className="w-36">
          <TypedNumberField
            label="Valor unitario"
            isMoney
            value={line.price}
            read={parseAmount}
            onFocus={({ target }) => target.select()}
            onChange={(price) => onChange({ price })}
          />
        </div>
      </div>
    </li>
  );
}

interface ChargesProps {
  edit: OrderEdit;
  onChange: (change: Partial<CashOnDeliveryEditDraft>) => void;
}

function Charges({ edit: { draft }, onChange }: ChargesProps) {
  /** A campaign's share of the whole order has any number of decimals. */
  const [hasTypedDiscount, setHasTypedDiscount] = useState(false);
  const discountPercent = hasTypedDiscount
    ? draft.discountPercent
    : String(computeCashOnDeliveryEditTotals(draft).discountPercent);
  return (
    <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">
      <QuorviNumberField
        label="Descuento %"
        allowDecimal
        value={hasTypedDiscount ? discountPercent : String(Number(Number(discountPercent).toFixed(2)))}
        onChange={({ target }) => {
          setHasTypedDiscount(true);
          onChange({ discountPercent: target.value, isShippingFree: false });
        }}
      />
      <QuorviNumberField
        label="Envío"
        isMoney
        value={draft.shippingAmount}
        onChange={({ target }) => onChange({ shippingAmount: target.value })}
      />
      <QuorviTextField
        id="order-edit-city"
        label="Ciudad"
        className="max-sm:col-span-2"
        value={draft.shippingCity}
        onChange={({ target }) => onChange({ shippingCity: target.value })}
      />
    </div>
  );
}

/** The totals that the order will have once it is saved. */
function Totals({ edit: { order, draft } }: { edit: OrderEdit }) {
  const stored = order as Partial<OrderRecord> as OrderRecord;
  const changed = buildCashOnDeliveryOrderEdit({ order: stored, draft, selectedProfile: null, now: "" });
  const { subtotal, discountAmount, extraProfitAmount, shipping, total } = changed;
  return (
    <div className="flex flex-col gap-1 rounded-card bg-surface-2 px-3 py-2">
      <AmountLine label="Subtotal">{formatMoney(subtotal)}</AmountLine>
      {discountAmount > 0 && <AmountLine label="Descuento">-{formatMoney(discountAmount)}</AmountLine>}
      {extraProfitAmount > 0 && <AmountLine label="Extra">+{formatMoney(extraProfitAmount)}</AmountLine>}
      <AmountLine label="Envío real">{formatMoney(shipping.providerAmount)}</AmountLine>
      {shipping.extraProfitAmount > 0 && (
        <AmountLine label="Extra de envío">+{formatMoney(shipping.extraProfitAmount)}</AmountLine>
      )}
      {shipping.productDiscountAmount > 0 && (
        <AmountLine label="Subsidio logístico en productos">-{formatMoney(shipping.productDiscountAmount)}</AmountLine>
      )}
      <AmountLine label="Total" className="font-semibold text-input">
        {formatMoney(total)}
      </AmountLine>
    </div>
  );
}
