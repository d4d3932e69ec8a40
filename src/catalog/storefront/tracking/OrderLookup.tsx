/*
 * Shows a full-screen dialog in which buyers look up their orders, with a list and a view of one
 * opened order. The parent owns the orders, the loading state and the error; this component asks
 * for new ones through onRefresh or onSearch and keeps only the last query and the opened order.
 * The bar, the status view, the timer and the return of the network share one refresh, which
 * repeats the search if there was one. New data reaches an opened order by finding its fresh copy
 * in the list.
 */
import { ArrowLeft, LoaderCircle, RefreshCw } from "lucide-react";
import { type CSSProperties, type FormEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { useOverlayEntry } from "../../../ui/backLayer/useOverlayEntry";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { useShellTheme } from "../../../ui/modal/shellTheme";
import { useHeldPage } from "../../../ui/modal/useHeldPage";
import { useKeysInside } from "../../../ui/modal/useKeysInside";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { CatalogOrderStatusView, type CatalogOrderStatusViewProps } from "./OrderStatusView";
import { TrackedOrderList } from "./TrackedOrderRow";
import { SHORTEST_ORDER_QUERY, type TrackedOrder } from "./trackedOrder";

interface CatalogOrderLookupProps
  extends Pick<CatalogOrderStatusViewProps, "whatsappBase" | "contactPhones" | "socialLinks" | "onReturnToGateway"> {
  storeName?: string;
  /**
   * Both the device's own orders and the results of a search are shown from this list.
   */
  orders: readonly TrackedOrder[];
  restaurantMode?: boolean;
  themeStyle?: CSSProperties;
  /**
   * While true, refreshing and searching are held back, so requests from here don't overlap.
   */
  loading?: boolean;
  /**
   * Shown above the list as well as above an opened order, and it doesn't hide either.
   */
  error?: string;
  /** The order that is open from the start. */
  initialOrder?: TrackedOrder | null;
  onBack: () => void;
  /** Loads the orders that were sent from this device. */
  onRefresh: () => void;
  onSearch: (query: string) => void;
}

/** Buyers who wait for their food leave the page open, and the restaurant may cancel the order meanwhile. */
const FOLLOW_EVERY_MS = 60_000;

/** Shows buyers the state of their orders, also of those that they sent from another device. */
export function CatalogOrderLookup(props: CatalogOrderLookupProps) {
  const { orders, restaurantMode = false, loading = false, error, initialOrder = null, onBack } = props;
  const panel = useRef<HTMLDivElement>(null);
  const { isDark } = useShellTheme();
  // Empty until the first search, then the last query. It decides whether a refresh calls onSearch
  // or onRefresh.
  const [searched, setSearched] = useState("");
  // Holds the order as it was when opened. The initial order is read only at mount, so a later
  // change of that property opens nothing.
  const [opened, setOpened] = useState<TrackedOrder | null>(initialOrder);
  useHeldPage();
  useKeysInside(panel, onBack);
  // For an order that was opened from the list, "back" leads to the list.
  useOverlayEntry("quorviTrackedOrder", opened !== null && opened !== initialOrder, () => setOpened(null));
  const refresh = () => {
    // The timer, the network event and the buttons may all ask at nearly the same time; a request
    // under way makes the others do nothing.
    if (loading) return;
    if (searched) props.onSearch(searched);
    else props.onRefresh();
  };
  // As effect events, this and followOrders see the current orders, query and loading state,
  // although the effect below runs only once. Plain closures would keep those of the first render.
  const refreshOnline = useEffectEvent(refresh);
  const followOrders = useEffectEvent(() => {
    // Repeats only while an order can still change. With one finished and one unfinished order the
    // list is refreshed; with two finished ones, or after a search, it isn't.
    const isWaiting = !searched && orders.some(({ terminal }) => !terminal);
    // The event also fires when the page gets hidden, and the timer goes on in the background;
    // this check stops both from loading anything.
    if (isWaiting && document.visibilityState === "visible") refresh();
  });
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    // Unlike the timer, this refreshes finished orders and search results too, since the last
    // attempt may have failed without a network.
    window.addEventListener("online", () => refreshOnline(), { signal });
    // A buyer who returns to the page gets the new state at once instead of waiting up to a minute
    // for the timer.
    document.addEventListener("visibilitychange", () => followOrders(), { signal });
    const timer = setInterval(() => followOrders(), FOLLOW_EVERY_MS);
    return () => {
      // Removes both listeners through their shared signal; the timer has to be cleared
      // separately.
      listening.abort();
      clearInterval(timer);
    };
  }, []);
  const search = (query: string) => {
    // Remembering the query makes later refreshes repeat it, and also ends the timed ones.
    setSearched(query);
    setOpened(null);
    props.onSearch(query);
  };
  // The bar gets its refresh handler after the spread properties, so it replaces the parent's
  // onRefresh and the button repeats a search as well. An opened order that the list no longer
  // contains stays visible in its last known state.
  return (
    <div
      ref={panel}
      role="dialog"
      aria-modal="true"
      aria-label="Estado de tu pedido"
      tabIndex={-1}
      data-public-order-tracking-scroll="true"
      className={`fixed inset-0 z-200 overflow-y-auto overscroll-contain bg-app text-ink outline-none ${isDark ? "quorvi-dark" : ""}`}
      style={props.themeStyle}
    >
      <Bar {...props} onRefresh={refresh} />
      <main className="mx-auto flex max-w-2xl flex-col gap-5 px-4 pt-5 pb-[calc(2rem+var(--quorvi-mobile-safe-bottom,0px))]">
        {opened ? (
          <>
            <button
              type="button"
              onClick={() => setOpened(null)}
              className="-ml-2 inline-flex min-h-11 items-center gap-1.5 self-start rounded-control px-2 font-medium hover:bg-surface-2"
            >
              <ArrowLeft size={18} aria-hidden />
              Ver todas
            </button>
            {error && <Failure text={error} />}
            <CatalogOrderStatusView
              order={findFreshCopy(orders, opened) ?? opened}
              restaurantMode={restaurantMode}
              whatsappBase={props.whatsappBase}
              contactPhones={props.contactPhones}
              socialLinks={props.socialLinks}
              onRefresh={refresh}
              onReturnToGateway={props.onReturnToGateway}
              refreshing={loading}
            />
          </>
        ) : (
          <>
            <SearchForm restaurantMode={restaurantMode} loading={loading} onSearch={search} />
            <FoundOrders {...props} onOpen={setOpened} />
          </>
        )}
      </main>
    </div>
  );
}

function Failure({ text }: { text: string }) {
  return (
    <p role="alert" className="rounded-card bg-warn-ground px-4 py-3 text-warn">
      {text}
    </p>
  );
}

/**
 * Finds the new copy of an opened order. It compares the ids of sessions if there are any, because only the buyer gets
 * those, while anybody who searches may see the ids of orders.
 */
function findFreshCopy(orders: readonly TrackedOrder[], { sessionId, id }: TrackedOrder): TrackedOrder | undefined {
  // An opened order with session "s1" matches only a copy with "s1", even if another has the same
  // id. One without a session matches by id, but only among orders without a session, so a copy
  // that has one isn't taken for it.
  return orders.find((order) => (sessionId ? order.sessionId === sessionId : !order.sessionId && order.id === id));
}

function Bar({ storeName, restaurantMode, loading, onBack, onRefresh }: CatalogOrderLookupProps) {
  // Also used for an empty store name, not just a missing one.
  const fallbackName = restaurantMode ? "el restaurante" : "la tienda";
  return (
    <header className="sticky top-0 z-10 border-line border-b bg-app">
      <div className="mx-auto flex min-h-16 max-w-2xl items-center gap-1 px-2">
        <BarButton name="Volver" onClick={onBack}>
          <ArrowLeft size={20} aria-hidden />
        </BarButton>
        <div className="min-w-0 flex-1">
          <h1 className="truncate font-semibold text-input">Estado de tu pedido</h1>
          <p className="truncate text-muted text-small">{storeName || fallbackName}</p>
        </div>
        <BarButton name="Actualizar" onClick={onRefresh} disabled={loading}>
          <RefreshCw size={20} aria-hidden className={loading ? "animate-spin motion-reduce:animate-none" : ""} />
        </BarButton>
      </div>
    </header>
  );
}

interface BarButtonProps {
  /**
   * The button holds only an icon, so this text is both its label for screen readers and its
   * tooltip.
   */
  name: string;
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
}

function BarButton({ name, disabled, onClick, children }: BarButtonProps) {
  return (
    <button
      type="button"
      aria-label={name}
      title={name}
      disabled={disabled}
      onClick={onClick}
      className="grid size-11 shrink-0 place-items-center rounded-control enabled:hover:bg-surface-2 disabled:text-muted"
    >
      {children}
    </button>
  );
}

interface SearchFormProps {
  restaurantMode: boolean;
  loading: boolean;
  onSearch: (query: string) => void;
}

function SearchForm({ restaurantMode, loading, onSearch }: SearchFormProps) {
  const [typed, setTyped] = useState("");
  // The length is checked and the search made without outer spaces, while the box keeps what was
  // typed. For example, "  123 " counts as three characters.
  const query = typed.trim();
  const submit = (event: FormEvent) => {
    // Without this, the browser would submit the form itself and load the page anew, losing the
    // dialog's state.
    event.preventDefault();
    // Applies the same minimum as the button, so the rule also holds for a submission that doesn't
    // come from a click.
    if (query.length >= SHORTEST_ORDER_QUERY && !loading) onSearch(query);
  };
  const place = restaurantMode
    ? "usado al pedir desde este menú"
    : "usado en una compra realizada en este catalogo online";
  return (
    <form onSubmit={submit} className="flex flex-col gap-3">
      <div>
        <h2 className="font-semibold text-title">Consulta tu {restaurantMode ? "pedido" : "compra"}</h2>
        <p className="text-muted">{`Escribe el numero de pedido, documento o telefono ${place}.`}</p>
      </div>
      <div className="flex flex-col gap-2 sm:flex-row">
        <SearchInput
          label={restaurantMode ? "Pedido, documento o telefono" : "Compra online, documento o telefono"}
          placeholder={restaurantMode ? "Pedido, documento o telefono" : "Compra online, documento o telefono"}
          value={typed}
          onSearch={setTyped}
          boxClassName="min-w-0 flex-1"
        />
        <QuorviPrimaryButton
          type="submit"
          loading={loading}
          disabled={query.length < SHORTEST_ORDER_QUERY}
          style={query.length < SHORTEST_ORDER_QUERY ? undefined : storefrontAccentButtonStyle}
        >
          Buscar
        </QuorviPrimaryButton>
      </div>
    </form>
  );
}

interface FoundOrdersProps extends Pick<CatalogOrderLookupProps, "orders" | "restaurantMode" | "loading" | "error"> {
  onOpen: (order: TrackedOrder) => void;
}

/**
 * Orders already found stay visible during a refresh or after a failure. The waiting line needs an
 * empty list, and the message that there are no orders also needs loading to be over without an
 * error. A first load that fails therefore shows only the warning, and doesn't claim that the
 * buyer has no orders.
 */
function FoundOrders({ orders, restaurantMode = false, loading, error, onOpen }: FoundOrdersProps) {
  return (
    <>
      {error && <Failure text={error} />}
      {orders.length > 0 && (
        <section className="flex flex-col gap-2">
          <h2 className="font-semibold">Historial de pedidos</h2>
          <TrackedOrderList orders={orders} restaurantMode={restaurantMode} onOpen={onOpen} />
        </section>
      )}
      {orders.length === 0 && loading && (
        <p role="status" className="flex items-center gap-2 text-muted">
          <LoaderCircle size={18} aria-hidden className="animate-spin motion-reduce:animate-none" />
          Consultando el estado actual
        </p>
      )}
      {orders.length === 0 && !loading && !error && (
        <div className="rounded-card border border-line px-4 py-8 text-center">
          <p className="font-semibold">No hay pedidos para mostrar.</p>
          <p className="text-muted">
            {restaurantMode
              ? "Solo se muestran pedidos realizados desde este menú digital."
              : "Solo se muestran compras realizadas desde este catalogo online."}
          </p>
        </div>
      )}
    </>
  );
}
