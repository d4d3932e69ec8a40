import { ShoppingCart, Utensils } from "lucide-react";
import { useRef, useState } from "react";
import { buildCartLineKey } from "../../core/rules/cartLineKey";
import type { CartLine } from "../../sales/records/cartLine";
import { ProductInfoDialog } from "../products/configurator/ProductInfoDialog";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { CartLineActionsDialog } from "./CartLineActionsDialog";
import { CartLineRow } from "./CartLineRow";
import { useCartLineSwipe } from "./cartLineSwipe";
import { getCartLineKey } from "./cartLines";
import { isSearchKnown } from "./searchHint";
import { useKeptPlace } from "./useKeptPlace";

export function CartList() {
  const cart = usePosSale((state) => state.cart);
  const swipe = useCartLineSwipe();
  const [details, setDetails] = useState<CartLine | null>(null);
  const [changedKey, setChangedKey] = useState("");
  const changed = cart.find((line) => getCartLineKey(line) === changedKey);
  const rowNames = nameRows(cart);
  const list = useRef<HTMLDivElement>(null);
  useKeptPlace(list);
  return (
    <div
      ref={list}
      data-quorvi-pos-cart-list="true"
      className="min-h-[4.5rem] flex-1 overflow-y-auto overscroll-contain px-3 in-[.quorvi-keyboard-open]:min-h-0"
    >
      {cart.length ? (
        <ul aria-label="Carrito" className="@container">
          {cart.map((line, index) => {
            const key = getCartLineKey(line);
            return (
              <CartLineRow
                key={rowNames[index]}
                line={line}
                isDeleteShown={swipe.revealedKey === key}
                swipe={swipe.handlers}
                onShowDetails={setDetails}
                onShowActions={setChangedKey}
              />
            );
          })}
        </ul>
      ) : (
        <EmptyCart />
      )}
      <ProductInfoDialog item={details} onClose={() => setDetails(null)} />
      {changed && <CartLineActionsDialog line={changed} onClose={() => setChangedKey("")} />}
    </div>
  );
}

/**
 * Names for the rows. Another campaign changes a line's key, but its row must stay the same one, to keep the keyboard's
 * place in it.
 */
function nameRows(cart: readonly CartLine[]): string[] {
  const counts = new Map<string, number>();
  return cart.map((line) => {
    const goods = buildCartLineKey(line);
    const count = (counts.get(goods) ?? 0) + 1;
    counts.set(goods, count);
    return `${goods}#${count}`;
  });
}

function EmptyCart() {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  // Points to the search, until somebody has used it.
  const isHintShown = usePosSale(({ isProductSearchOpen }) => !isProductSearchOpen && !isSearchKnown(storeId));
  const Icon = restaurantMode ? Utensils : ShoppingCart;
  return (
    <div className="flex min-h-full flex-col items-center justify-center gap-3 py-8 text-muted">
      <Icon size={40} strokeWidth={1.4} aria-hidden className="opacity-60" />
      <p aria-live="polite">{restaurantMode ? "Pedido vacío" : "Carrito vacío"}</p>
      {isHintShown && (
        <p className="mt-auto ml-auto max-w-56 rounded-card rounded-br-none bg-ink px-3 py-2 text-app text-small motion-safe:animate-bounce xl:hidden">
          {restaurantMode
            ? "Selecciona platos y bebidas para comenzar el pedido"
            : "Aquí puedes agregar los productos al carrito"}
        </p>
      )}
    </div>
  );
}
