import "./cart.css";
import { Search, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { formatMoney } from "../../core/rules/money";
import { type QuorviButtonProps, QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import { CashReceived } from "./CashReceived";
import { rememberSearch } from "./searchHint";
import { useCartActions } from "./useCartActions";

/** What is due, and what can be done with the cart as a whole. */
export function CartFooter() {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const totals = usePosTotals();
  const { cartSubtotal, discountAmount, discountPercent, extraProfitAmount, cashDue, cartTotal } = totals;
  return (
    <footer
      data-quorvi-pos-cart-footer="true"
      className="flex flex-col gap-2 border-line border-t bg-surface p-3 pb-[clamp(0.5rem,env(safe-area-inset-bottom),1rem)]"
    >
      <CartTools />
      <dl className="flex flex-col gap-1 text-muted tabular-nums">
        <Amount label="Subtotal">{formatMoney(cartSubtotal)}</Amount>
        {discountAmount > 0 && <Amount label={`Descuento ${discountPercent}%`}>-{formatMoney(discountAmount)}</Amount>}
        {extraProfitAmount > 0 && <Amount label="Extra">+{formatMoney(extraProfitAmount)}</Amount>}
      </dl>
      {cashDue > 0 && <CashReceived cashDue={cashDue} />}
      <p className="flex items-baseline justify-between gap-3">
        <span className="font-medium">{restaurantMode ? "Total del pedido" : "Total a Pagar"}</span>
        <output aria-label="Total" className="font-bold text-amount tabular-nums">
          {formatMoney(cartTotal)}
        </output>
      </p>
      <QuorviPrimaryButton disabled>Procesar</QuorviPrimaryButton>
      <p className="text-center text-muted text-small">Cobrar todavía no está disponible.</p>
    </footer>
  );
}

function Amount({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex justify-between gap-3">
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}

function CartTools() {
  const { sale } = usePosStores();
  const { clearCart } = useCartActions();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const isEmpty = usePosSale(({ cart, editingLayaway }) => !cart.length && !editingLayaway);
  const isEditing = usePosSale(({ editingLayaway }) => editingLayaway !== null);
  const isRestored = usePosSale(({ isDraftRestored, cart }) => isDraftRestored && cart.length > 0);
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const search = () => {
    rememberSearch(storeId);
    sale.setState({ isProductSearchOpen: true });
  };
  const clearLabel = restaurantMode ? "Vaciar pedido" : isEditing ? "Cancelar edición" : "Limpiar";
  return (
    <div className="flex justify-end gap-1">
      <ToolButton
        icon={Search}
        onClick={search}
        data-quorvi-pos-cart-duplicate-action="product-search"
        className="xl:hidden"
      >
        {restaurantMode ? "Buscar en el menú" : "Buscar"}
      </ToolButton>
      <ToolButton
        icon={Trash2}
        onClick={clearCart}
        disabled={isEmpty}
        className={isRestored ? "quorvi-cart-recovered-clear" : ""}
      >
        {clearLabel}
      </ToolButton>
    </div>
  );
}

function ToolButton({ icon: Icon, className = "", children, ...button }: QuorviButtonProps) {
  return (
    <button
      type="button"
      {...button}
      className={`inline-flex min-h-10 items-center gap-2 rounded-control px-2 text-muted enabled:hover:bg-surface-2 enabled:hover:text-ink disabled:opacity-40 pointer-coarse:min-h-11 ${className}`}
    >
      {Icon && <Icon size={18} />}
      {children}
    </button>
  );
}
