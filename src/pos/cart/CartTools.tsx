import "./cart.css";
import { FileText, Search, Trash2 } from "lucide-react";
import { useRef } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useTypeToOpenSearch } from "../products/useTypeToSearch";
import { ScanButton } from "../scanning/ScanButton";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { TablesButton } from "../tableService/TablesButton";
import { DiscountButton } from "./discounts/DiscountButton";
import { OrderNoteButton } from "./notes/OrderNoteButton";
import { rememberSearch } from "./searchHint";
import { ToolButton } from "./ToolButton";
import { useCartActions } from "./useCartActions";

/** Tools for the cart, besides charging it. */
export function CartTools() {
  const { sale } = usePosStores();
  const { clearCart } = useCartActions();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const isEmpty = usePosSale(({ cart }) => !cart.length);
  const isEditing = usePosSale(({ editingLayaway }) => editingLayaway !== null);
  const isRestored = usePosSale(({ isDraftRestored }) => isDraftRestored);
  const box = useRef<HTMLDivElement>(null);
  useTypeToOpenSearch(box);
  const search = () => {
    rememberSearch(storeId);
    sale.setState({ isProductSearchOpen: true });
  };
  const clearLabel = restaurantMode ? "Vaciar pedido" : isEditing ? "Cancelar edición" : "Limpiar";
  return (
    <div ref={box} className="flex items-center gap-1">
      <TablesButton />
      {restaurantMode ? (
        <OrderNoteButton />
      ) : (
        <ToolButton icon={FileText} disabled={isEmpty} onClick={() => sale.setState({ dialog: "quotation" })}>
          <span className={isRestored ? "max-xl:sr-only" : "truncate"}>Cotizar</span>
        </ToolButton>
      )}
      <DiscountButton />
      <span className="flex-1" />
      <ScanButton />
      {/* On a phone every product comes this way, and beside it lies what empties the cart. */}
      <QuorviSecondaryButton
        icon={Search}
        aria-label={restaurantMode ? "Buscar en el menú" : "Buscar"}
        onClick={search}
        data-quorvi-pos-cart-duplicate-action="product-search"
        className="mr-1 w-16 shrink-0 xl:hidden"
      />
      {isRestored && (
        <span className="w-min text-right text-caption text-warn leading-tight">
          {restaurantMode ? "Pedido anterior" : "Venta anterior"}
        </span>
      )}
      <ToolButton
        icon={Trash2}
        title={clearLabel}
        aria-label={clearLabel}
        onClick={clearCart}
        disabled={isEmpty && !isEditing}
        className={isRestored ? "quorvi-cart-recovered-clear" : ""}
      />
    </div>
  );
}
