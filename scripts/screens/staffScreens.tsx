/*
 * Draws five still pictures of what a shop's staff works with: finances, a sale, the inventory,
 * the menu and the orders. Each component takes no props and wraps its header and body in Screen,
 * with BottomBar last to light the tab it belongs to. The goods come from PRODUCTS, while
 * movements, orders and menu entries are written here. Sums are texts as well, and some of them
 * depend on each other within a screen or across two, so a changed sample price or balance has to
 * be followed through by hand.
 */
import {
  ArrowDownLeft,
  ArrowUpRight,
  Bookmark,
  ChevronRight,
  ClipboardList,
  EllipsisVertical,
  FileText,
  HandCoins,
  List,
  type LucideIcon,
  MapPin,
  Minus,
  Package,
  Percent,
  Plus,
  Search,
  Settings,
  ShoppingCart,
  Store,
  Trash2,
  Truck,
  UserPlus,
  Users,
  Wallet,
} from "lucide-react";
import { BottomBar, Chips, Picture, Screen } from "./parts";
import { PRODUCTS } from "./sampleProducts";

/**
 * The figures fit together: sales of 612.400 less expenses of 184.100 give the balance of 428.300,
 * which SaleScreen shows too. A change to one of them concerns the others and that screen.
 */
export function FinanceScreen() {
  // Newest first, and all before the 10:45 of the status line. The sign is part of the amount's
  // text, while isIncome picks the arrow and the colours, so the two must agree. Income is green
  // throughout; for an expense only the arrow is red. The text is the row's key and must not
  // repeat. Both sales can be made up from PRODUCTS: 18.500 + 7.990 = 26.490 and 7.990 + 4.800 =
  // 12.790.
  const movements = [
    { text: "Venta QV-261222-7K2M", time: "Hoy 10:42", amount: "+ $ 26.490", isIncome: true },
    { text: "Pago a proveedor", time: "Hoy 09:30", amount: "- $ 148.000", isIncome: false },
    { text: "Abono de Marta Rincón", time: "Hoy 09:05", amount: "+ $ 40.000", isIncome: true },
    { text: "Venta QV-261222-4QX9", time: "Hoy 08:51", amount: "+ $ 12.790", isIncome: true },
    { text: "Transporte", time: "Ayer 18:20", amount: "- $ 15.000", isIncome: false },
  ];
  // In the chart a value of 100 becomes a bar of 74px, which with its 20px line for the letter
  // just fits the row of 96px. The values double as keys and so must all differ; the letters can't
  // serve, since M comes twice. Day 5, the S with the highest bar, is the dark one, and moving the
  // peak means changing that number too.
  return (
    <Screen>
      <header className="head">
        <h1>Finanzas</h1>
        <Chips names={["Hoy", "Esta semana", "Este mes", "Año"]} />
      </header>
      <div className="body">
        <section className="card">
          <p className="muted small">Saldo actual</p>
          <p style={{ font: "700 28px/36px inherit", fontSize: 28, lineHeight: "36px", fontWeight: 700 }}>$ 428.300</p>
          <p className="good small">12 % más que ayer</p>
          <div className="row" style={{ alignItems: "end", gap: 8, height: 96, marginTop: 12 }}>
            {[42, 58, 47, 66, 82, 100, 74].map((height, day) => (
              <span key={height} className="grow muted" style={{ textAlign: "center", fontSize: 11 }}>
                <i
                  style={{
                    display: "block",
                    height: height * 0.74,
                    borderRadius: "4px 4px 0 0",
                    background: day === 5 ? "#0f766e" : "#ccfbf1",
                  }}
                />
                {"LMMJVSD"[day]}
              </span>
            ))}
          </div>
        </section>
        <div className="row">
          {[
            ["Ventas", "$ 612.400"],
            ["Gastos", "$ 184.100"],
            ["Utilidad", "$ 196.800"],
          ].map(([name, amount]) => (
            <section key={name} className="card grow" style={{ padding: 10 }}>
              <p className="muted small">{name}</p>
              <p className="strong">{amount}</p>
            </section>
          ))}
        </div>
        <section className="card" style={{ paddingBottom: 0 }}>
          <p className="strong">Movimientos</p>
          {movements.map(({ text, time, amount, isIncome }) => (
            <div
              key={text}
              className="row"
              style={{ padding: "10px 0", borderTop: "1px solid #e5e7eb", marginTop: 8, marginBottom: -8 }}
            >
              <span className={isIncome ? "good" : "bad"}>
                {isIncome ? <ArrowDownLeft size={18} /> : <ArrowUpRight size={18} />}
              </span>
              <span className="grow">
                {text}
                <br />
                <span className="muted small">{time}</span>
              </span>
              <span className={isIncome ? "good strong" : "strong"}>{amount}</span>
            </div>
          ))}
        </section>
      </div>
      <BottomBar active="Finanzas" />
    </Screen>
  );
}

/**
 * Shows a sale just before it is paid. Its lines are the products with inCart, four of them, and
 * the sums below are worked out by hand from these: 2 × 18.500 + 7.990 + 3 × 1.800 + 8.700 =
 * 59.090. The discount of 5 % is 2.954,5, rounded to 2.955, which leaves 56.135 to pay. The change
 * of 3.865 is what remains of 60.000 in cash. Any new price or inCart in PRODUCTS makes all four
 * amounts stale.
 */
export function SaleScreen() {
  // A product without inCart, or with 0, is left out of the list. The rows sit on white without
  // gaps and are parted by their lower borders, so the body's usual grey, gap and upper padding
  // are switched off.
  return (
    <Screen>
      <header className="head row between" style={{ padding: "8px 12px" }}>
        <span className="chip" style={{ background: "#ecfdf5", border: 0 }}>
          <span className="good">
            Saldo: <b>$ 428.300</b>
          </span>
        </span>
        <span className="button">
          <List size={18} /> Listas
        </span>
      </header>
      <div className="row" style={{ gap: 8, padding: 12, background: "#fff", borderBottom: "1px solid #e5e7eb" }}>
        <span className="field grow">
          <Users size={18} /> General
        </span>
        <span className="button" style={{ height: 42 }}>
          <UserPlus size={18} />
        </span>
        <span className="button" style={{ height: 42 }}>
          <EllipsisVertical size={18} />
        </span>
      </div>
      <div className="body" style={{ background: "#fff", gap: 0, paddingTop: 0 }}>
        {PRODUCTS.filter(({ inCart }) => inCart).map(({ name, price, inCart, Icon, tone }) => (
          <div key={name} className="row" style={{ padding: "10px 0", borderBottom: "1px solid #e5e7eb" }}>
            <Picture Icon={Icon} tone={tone} />
            <span className="grow">
              <span style={{ fontWeight: 500 }}>{name}</span>
              <br />
              <span className="muted small">
                {price} × {inCart}
              </span>
            </span>
            <span className="button" style={{ height: 36, gap: 12 }}>
              <Minus size={15} /> {inCart} <Plus size={15} />
            </span>
          </div>
        ))}
      </div>
      <footer style={{ background: "#fff", borderTop: "1px solid #e5e7eb", padding: 12, display: "grid", gap: 8 }}>
        <p className="row muted small">
          <FileText size={17} /> Cotizar <Percent size={17} /> <span className="grow">Descuento</span>
          <Search size={19} /> <Trash2 size={19} />
        </p>
        <p className="row between muted">
          Subtotal <span>$ 59.090</span>
        </p>
        <p className="row between muted">
          Descuento 5% <span>-$ 2.955</span>
        </p>
        <div className="row">
          <span className="field grow between">
            Pago <b style={{ color: "#111827", fontWeight: 500 }}>Efectivo</b>
          </span>
          <span className="field grow between">
            Devuelta <b className="good">$ 3.865</b>
          </span>
        </div>
        <p className="row between">
          Total a Pagar <b style={{ fontSize: 28, lineHeight: "36px" }}>$ 56.135</b>
        </p>
        <div className="row">
          <span className="button" style={{ height: 48 }}>
            <Bookmark size={18} />
          </span>
          <span className="button main grow" style={{ height: 48, fontSize: 16 }}>
            <ShoppingCart size={18} /> Procesar
          </span>
        </div>
      </footer>
      <BottomBar active="Carrito" />
    </Screen>
  );
}

/**
 * Lists the first eight products as cards, a small part of the 184 that the first chip speaks of.
 * The chips' numbers are fixed texts and aren't counted from the list.
 */
export function InventoryScreen() {
  return (
    <Screen>
      <header className="head">
        <div className="row between">
          <h1>Inventario</h1>
          <span className="button main">
            <Plus size={18} /> Producto
          </span>
        </div>
        <span className="field" style={{ marginTop: 12 }}>
          <Search size={18} /> Buscar producto...
        </span>
        <Chips names={["Todos 184", "Por agotarse 6", "Despensa", "Panadería"]} />
      </header>
      <div className="body" style={{ gap: 8 }}>
        {PRODUCTS.slice(0, 8).map(({ name, price, stock, Icon, tone }) => {
          // Fewer than 5 left gives the amber tag: milk with 4 and eggs with 2 have it, while
          // exactly 5 would not. parseFloat stops at the comma and reads "4,5" as 4, so the meat
          // sold by the kilo is excepted by its text. If its stock changes to another amount below
          // 5, it turns amber.
          const isLow = Number.parseFloat(stock) < 5 && stock !== "4,5";
          // The tag's colours are the only thing that depends on isLow; the stock is shown as
          // written, with its comma.
          return (
            <div key={name} className="card row" style={{ padding: 10 }}>
              <Picture Icon={Icon} tone={tone} />
              <span className="grow">
                <span className="strong">{name}</span>
                <br />
                <span className="muted small">{price}</span>
              </span>
              <span
                className="tag"
                style={
                  isLow ? { background: "#fffbeb", color: "#b45309" } : { background: "#f3f4f6", color: "#6b7280" }
                }
              >
                {stock} en stock
              </span>
            </div>
          );
        })}
      </div>
      <BottomBar active="Inventario" />
    </Screen>
  );
}

/**
 * The four entries that are also in the bottom bar have the same names and icons there, so a
 * change belongs in both lists. A note is the number in the dark badge; without one no badge is
 * drawn.
 */
const MENU: { name: string; Icon: LucideIcon; note?: string }[] = [
  { name: "Carrito", Icon: ShoppingCart },
  { name: "Inventario", Icon: Package },
  { name: "Pedidos", Icon: ClipboardList, note: "3" },
  { name: "Clientes", Icon: Users },
  { name: "Fiados", Icon: HandCoins, note: "5" },
  { name: "Finanzas", Icon: Wallet },
  { name: "Proveedores", Icon: Truck },
  { name: "Catálogo", Icon: Store },
  { name: "Administración", Icon: Settings },
];

/**
 * The menu belongs to the last tab, "Más", which is why that one is lit and not the tab of the
 * marked entry.
 */
export function MenuScreen() {
  // The entry at position 3, "Clientes", is drawn as the chosen one. The mark goes by position and
  // not by name, so an entry inserted before it would move the mark to another row. For the other
  // rows the condition is false, and spreading false adds no style. Nine rows of 50px with gaps of
  // 4px take 482px; the automatic margin above the last card then pushes it down to the end of the
  // body.
  return (
    <Screen>
      <header className="head row" style={{ paddingBottom: 16 }}>
        <span className="pic" style={{ width: 44, height: 44, background: "#0f766e", color: "#fff", fontWeight: 700 }}>
          LE
        </span>
        <span className="grow">
          <b style={{ fontSize: 16 }}>La Esquina</b>
          <br />
          <span className="muted small">Ana · Administradora</span>
        </span>
      </header>
      <div className="body" style={{ background: "#fff", gap: 4 }}>
        {MENU.map(({ name, Icon, note }, position) => (
          <div
            key={name}
            className="row"
            style={{
              height: 50,
              padding: "0 12px",
              borderRadius: 8,
              fontSize: 16,
              ...(position === 3 && { background: "#f3f4f6", fontWeight: 600 }),
            }}
          >
            <Icon size={21} strokeWidth={1.8} />
            <span className="grow">{name}</span>
            {note && (
              <span className="tag" style={{ background: "#111827", color: "#fff", borderRadius: 99 }}>
                {note}
              </span>
            )}
          </div>
        ))}
        <section className="card" style={{ marginTop: "auto" }}>
          <p className="muted small">Por cobrar a clientes</p>
          <p className="row between">
            <b style={{ fontSize: 20, lineHeight: "28px" }}>$ 386.000</b>
            <span className="muted">
              <ChevronRight size={18} />
            </span>
          </p>
        </section>
      </div>
      <BottomBar active="Más" />
    </Screen>
  );
}

export function OrdersScreen() {
  // Newest first. The tone is the tag's background and then its text colour, and it has to be
  // chosen to suit the state by hand: amber while payment is awaited, grey in preparation, green
  // once delivered. Two orders in the same state therefore repeat the same pair.
  const orders = [
    {
      name: "Marta Rincón",
      code: "QV-261222-7K2M · Hoy 10:42",
      place: "Chapinero, Bogotá",
      total: "$ 126.500",
      state: "Pendiente de pago",
      tone: ["#fffbeb", "#b45309"],
    },
    {
      name: "Julián Peña",
      code: "QV-261222-4QX9 · Hoy 09:15",
      place: "Recoge en tienda",
      total: "$ 48.900",
      state: "En preparación",
      tone: ["#f3f4f6", "#6b7280"],
    },
    {
      name: "Sofía Ardila",
      code: "QV-261221-P8TD · Ayer 17:30",
      place: "Envigado, Antioquia",
      total: "$ 212.000",
      state: "Entregado",
      tone: ["#ecfdf5", "#047857"],
    },
    {
      name: "Luis Cárdenas",
      code: "QV-261221-1ZRB · Ayer 12:08",
      place: "Palmira, Valle",
      total: "$ 35.400",
      state: "Entregado",
      tone: ["#ecfdf5", "#047857"],
    },
  ];
  // The customer's name is the card's key, so a second order by the same person would need another
  // key, such as the code. The place may also be a note that the buyer collects the order, and
  // gets the same pin.
  return (
    <Screen>
      <header className="head">
        <div className="row between">
          <h1>Pedidos</h1>
          <span className="button main">
            <Plus size={18} /> Nuevo pedido
          </span>
        </div>
        <Chips names={["Todos 48", "Por cobrar 6", "En preparación 3"]} />
      </header>
      <div className="body">
        {orders.map(({ name, code, place, total, state, tone: [background, color] }) => (
          <section key={name} className="card">
            <p className="row between">
              <b>{name}</b>
              <span className="tag" style={{ background, color }}>
                {state}
              </span>
            </p>
            <p className="muted small">{code}</p>
            <p className="row muted small" style={{ gap: 6, margin: "8px 0" }}>
              <MapPin size={15} /> {place}
            </p>
            <b style={{ fontSize: 16 }}>{total}</b>
          </section>
        ))}
      </div>
      <BottomBar active="Pedidos" />
    </Screen>
  );
}
