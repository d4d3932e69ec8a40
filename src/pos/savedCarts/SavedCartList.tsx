/*
 * Draws the common body of the dialogs for saved carts: a hint with a refresh button, then the
 * rows or a text for an empty list. SavedCartList takes the carts from its caller and leaves each
 * row's content to the children function, for which SavedCartSummary offers the usual description.
 * Refreshing passes only the stores on, so new carts arrive through the caller's next render.
 */
import { RefreshCw } from "lucide-react";
import type { ReactNode } from "react";
import { formatMoney } from "../../core/rules/money";
import { listSoldLines } from "../../goods/stock/soldLines";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { useIsSettled } from "../../ui/useIsSettled";
import { formatMoment } from "../history/formatMoment";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { refreshCloudSavedCarts } from "./refreshSavedCarts";
import { getSavedCartTotal, type SavedCart } from "./savedCart";
import { getListedTime } from "./savedCartLists";

interface SavedCartListProps {
  /** A text about how the other devices are involved. */
  hint: string;
  emptyText: string;
  /**
   * Drawn in the order given; the list neither sorts nor filters.
   */
  carts: readonly SavedCart[];
  children: (cart: SavedCart) => ReactNode;
}

/** Carts that were put aside. Others change them on their devices, and the cloud is asked when somebody wants to know. */
export function SavedCartList({ hint, emptyText, carts, children }: SavedCartListProps) {
  const stores = usePosStores();
  const hasReadCloudCarts = usePosSale((state) => state.hasReadCloudCarts);
  const isOnline = usePosShell(({ settings }) => settings.isOnline);
  // Used until the cloud has been read, because an empty list says nothing about other devices
  // before that.
  const notAskedText = isOnline
    ? "Toca «Actualizar» para ver los nuevos."
    : "Sin internet solo ves los de este equipo.";
  // The joined ids change when a cart comes, goes or moves, but not when only its contents do:
  // "a,b" becomes "n,a,b" when cart n comes first. Until the hook reports the list as settled, the
  // rows take no clicks, so a tap meant for one cart doesn't hit another that has just moved into
  // its place.
  const isSettled = useIsSettled(carts.map(({ id }) => id).join());
  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center gap-3">
        <p className="min-w-0 flex-1 text-muted text-small">{hint}</p>
        <QuorviSecondaryButton icon={RefreshCw} disabled={!isOnline} onClick={() => refreshCloudSavedCarts(stores)}>
          Actualizar
        </QuorviSecondaryButton>
      </div>
      {carts.length > 0 ? (
        <ul className={`divide-y divide-line border-line border-t ${isSettled ? "" : "pointer-events-none"}`}>
          {carts.map((cart) => (
            <li key={cart.id} className="flex flex-col gap-2 py-3">
              {children(cart)}
            </li>
          ))}
        </ul>
      ) : (
        <EmptyPlace text={hasReadCloudCarts ? emptyText : notAskedText} />
      )}
    </div>
  );
}

interface SavedCartSummaryProps {
  cart: SavedCart;
  /** The title of a cart without a name. */
  unnamed: string;
  /**
   * Stands in for the customer's name when the cart has none.
   */
  buyer: string;
  /**
   * The singular form. Any count but 1 adds an s, so a new unit has to form its plural that way.
   */
  unit?: "producto" | "ítem";
  children?: ReactNode;
}

export function SavedCartSummary({ cart, unnamed, buyer, unit = "producto", children }: SavedCartSummaryProps) {
  // The count and the labels come from the same lines, so they agree: one line reads "1 producto",
  // three read "3 productos".
  const goods = listSoldLines({ items: cart.cartItems });
  const count = goods.length;
  return (
    <div className="flex items-start justify-between gap-3">
      <div className="min-w-0">
        <p className="font-medium wrap-anywhere">{cart.name || unnamed}</p>
        <p className="text-muted text-small">
          {cart.customerName || buyer} | {count} {count === 1 ? unit : `${unit}s`}
        </p>
        <p className="text-muted text-small">{formatMoment(getListedTime(cart))}</p>
        <p className="line-clamp-3 text-small wrap-anywhere">{goods.map(({ label }) => label).join(", ")}</p>
        {children}
      </div>
      <p className="font-semibold tabular-nums">{formatMoney(getSavedCartTotal(cart))}</p>
    </div>
  );
}
