/*
 * Offers the ways to change the price of the whole cart: a list of percentages, a typed one where
 * settings allow it, and outside restaurants a dialog for the sale's value. A percentage from the
 * list or the field goes to the same callback, which closes the menu and hands it to
 * applyCartDiscount. That function still has the last word, so a choice made here can be refused
 * after the menu is gone. The typed field checks the maximum beforehand, to keep what was typed.
 */
import { Check } from "lucide-react";
import { type FormEvent, useState } from "react";
import { formatPercent, parseDecimalInput } from "../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviNumberInput } from "../../../ui/controls/QuorviNumberInput";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu";
import { placeDiscountMenu } from "../../layout/cartMenuPlacement";
import { mayApproveDiscounts } from "../../sale/posDerived";
import { usePosSale, usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { applyCartDiscount, awaitsDiscountApproval, limitPercent } from "../discountApproval";
import { listDiscountOptions } from "./discountOptions";

/** The discounts that a shop usually gives, and the ways to another price. */
export function DiscountMenu({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const { discountManualEnabled, restaurantMode } = usePosShell(({ settings }) => settings);
  const apply = (percent: number) => {
    onClose();
    applyCartDiscount(stores, percent);
  };
  // Closing comes first: it puts the focus on the menu's button, so the dialog opened next can
  // give it back there.
  const changeValue = () => {
    onClose();
    stores.sale.setState({ dialog: "sale-value" });
  };
  return (
    <FloatingMenu role="group" aria-label="Descuento" place={placeDiscountMenu}>
      <DiscountOptions onSelect={apply} />
      {discountManualEnabled && <TypedDiscount onApply={apply} />}
      {!restaurantMode && (
        <div className="border-line border-t pt-1">
          <button
            type="button"
            onClick={changeValue}
            className="min-h-11 w-full rounded-control px-3 text-left hover:bg-surface-2"
          >
            Cambiar valor de venta
          </button>
        </div>
      )}
    </FloatingMenu>
  );
}

/**
 * Lists the percentages as a radio menu, in which the one in force is checked.
 */
function DiscountOptions({ onSelect }: { onSelect: (percent: number) => void }) {
  const { discountMaxVisible, discountStep, cashierMaxDiscount } = usePosShell(({ settings }) => settings);
  const current = usePosSale(({ discountPercent }) => discountPercent);
  // While a request is pending, percentages above the cashier's own limit are disabled. With a
  // limit of 10, the cashier can still choose 10 but not 15. For a profile that may approve
  // discounts this is false, so nothing is disabled.
  const awaitsApproval = usePosShell(awaitsDiscountApproval);
  // The current percentage goes in as well, so that a typed one such as 12.5 gets a line of its
  // own and shows as chosen.
  const percents = listDiscountOptions({ maximum: discountMaxVisible, step: discountStep, current });
  return (
    <div role="menu" aria-label="Porcentaje de descuento">
      {percents.map((percent) => (
        <button
          key={percent}
          type="button"
          role="menuitemradio"
          aria-checked={percent === current}
          disabled={awaitsApproval && percent > cashierMaxDiscount}
          onClick={() => onSelect(percent)}
          data-pos-menu-option="true"
          data-menu-type="discount"
          data-value={percent}
          className="flex min-h-11 w-full items-center justify-between gap-3 rounded-control px-3 text-left tabular-nums enabled:not-aria-checked:hover:bg-surface-2 disabled:text-muted disabled:opacity-60 aria-checked:bg-chosen aria-checked:font-semibold aria-checked:text-on-chosen"
        >
          {formatPercent(percent)}
          {percent === current && <Check size={18} aria-hidden />}
        </button>
      ))}
    </div>
  );
}

/** A field for a discount. One that is too large stays there, to be corrected. */
function TypedDiscount({ onApply }: { onApply: (percent: number) => void }) {
  const settings = usePosShell((shell) => shell.settings);
  const showNotification = usePosShell(({ actions }) => actions.showNotification);
  const [typed, setTyped] = useState("");
  const { restaurantMode, discountMaxVisible, cashierMaxDiscount } = settings;
  const mayApprove = mayApproveDiscounts(settings);
  // Applies the typed percentage, or says why not and leaves the form as it is.
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Brings the number into 0 to 100: -3 becomes 0 and 130 becomes 100. Text that parses to NaN
    // becomes 0 too, which takes the discount away.
    const percent = limitPercent(parseDecimalInput(typed));
    // The maximum is checked before onApply, because that closes the menu and the typed text would
    // be lost with it. With a maximum of 25, a typed 30 stays in the field. A 15 goes on even if
    // the cashier's limit is 10, since it can be quoted and approved later. The rule for unknown
    // customers is left to applyCartDiscount.
    if (mayApprove || percent <= discountMaxVisible) {
      onApply(percent);
      return;
    }
    const what = restaurantMode ? "pedido" : "carrito";
    showNotification(`El descuento máximo configurado para el ${what} es ${discountMaxVisible}%.`, "error");
  };
  // The line below the field names the cashier's own limit, not the maximum that submitting
  // checks. Profiles that may approve discounts don't see it.
  return (
    <form onSubmit={submit} className="mt-1 border-line border-t p-2">
      <div className="flex flex-wrap gap-2">
        <div className="min-w-[5.5rem] flex-1">
          <QuorviNumberInput
            aria-label="Porcentaje manual"
            allowDecimal
            placeholder="Manual"
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
        </div>
        <QuorviSecondaryButton type="submit" className="shrink-0 px-3">
          Aplicar
        </QuorviSecondaryButton>
      </div>
      {!mayApprove && (
        <p className="mt-1.5 text-caption text-muted">
          {restaurantMode ? "Máximo autorizado" : "Máx. cajero"}: {formatPercent(cashierMaxDiscount)}
        </p>
      )}
    </form>
  );
}
