/*
 * Draws two still pictures of the catalog: the shop page as a buyer sees it, and the window in
 * which a shopkeeper imports products. Both put a header, a body and a footer with one main button
 * inside Screen, and take their goods from the start of PRODUCTS. They have no bottom bar, unlike
 * the staff's screens. Counts and totals are fixed texts, so they must be changed by hand along
 * with the samples.
 */
import { Check, FileText, Globe, Image, type LucideIcon, Plus, Search, Store } from "lucide-react";
import { Picture, Screen } from "./parts";
import { PRODUCTS } from "./sampleProducts";

/**
 * The first six products fill three rows of two columns; the grid replaces the flex column that
 * the body class sets, and alignContent keeps the rows from stretching to the full height. Long
 * names are cut at the card's edge so that all cards stay equally high. The button's text fits two
 * coffees and one loaf: 2 × 18.500 + 7.990 = 44.990, three items. A new price for either must be
 * carried over there.
 */
export function CatalogScreen() {
  return (
    <Screen>
      <header className="head" style={{ textAlign: "center" }}>
        <span
          className="pic"
          style={{
            width: 56,
            height: 56,
            margin: "0 auto 8px",
            borderRadius: 16,
            background: "#0f766e",
            color: "#fff",
          }}
        >
          <Store size={26} />
        </span>
        <h1>La Esquina</h1>
        <p className="muted small">Domicilios en Chapinero · Abierto</p>
        <span className="field" style={{ marginTop: 12 }}>
          <Search size={18} /> Buscar en la tienda
        </span>
      </header>
      <div className="body" style={{ display: "grid", gridTemplateColumns: "1fr 1fr", alignContent: "start" }}>
        {PRODUCTS.slice(0, 6).map(({ name, price, Icon, tone: [background, color] }) => (
          <section key={name} className="card" style={{ padding: 8 }}>
            <span className="pic" style={{ height: 92, background, color }}>
              <Icon size={32} strokeWidth={1.6} />
            </span>
            <p style={{ marginTop: 8, fontSize: 13, whiteSpace: "nowrap", overflow: "hidden" }}>{name}</p>
            <p className="row between">
              <b>{price}</b>
              <Plus size={18} />
            </p>
          </section>
        ))}
      </div>
      <footer style={{ padding: "12px 16px 20px", background: "#fff", borderTop: "1px solid #e5e7eb" }}>
        <span className="button main" style={{ height: 48, justifyContent: "space-between", fontSize: 16 }}>
          Ver pedido (3) <span>$ 44.990</span>
        </span>
      </footer>
    </Screen>
  );
}

/**
 * Seven rows stand for the 38 products that the heading and the button both name, so those two
 * numbers must change together. What doesn't fit above the footer is cut off by the body class.
 */
export function CatalogImportScreen() {
  // The first source is the chosen one: its position 0 counts as false and gets the dark chip. The
  // address field below belongs to that choice, so reordering the sources would part the two.
  const sources: [name: string, Icon: LucideIcon][] = [
    ["Página web", Globe],
    ["PDF", FileText],
    ["Imagen", Image],
  ];
  return (
    <Screen>
      <header className="head">
        <h1>Importar catálogo</h1>
        <div className="row" style={{ marginTop: 12, gap: 8 }}>
          {sources.map(([name, Icon], position) => (
            <span key={name} className={position ? "chip row" : "chip on row"} style={{ gap: 6 }}>
              <Icon size={15} /> {name}
            </span>
          ))}
        </div>
        <span className="field" style={{ marginTop: 12, color: "#111827" }}>
          laesquina.example/catalogo
        </span>
      </header>
      <div className="body" style={{ gap: 8 }}>
        <p className="row between">
          <b>38 productos encontrados</b>
          <span className="muted small">Revísalos</span>
        </p>
        {PRODUCTS.slice(0, 7).map(({ name, price, Icon, tone }) => (
          <div key={name} className="card row" style={{ padding: 8 }}>
            <Picture Icon={Icon} tone={tone} size={40} />
            <span className="grow">
              <span className="strong">{name}</span>
              <br />
              <span className="muted small">{price}</span>
            </span>
            <span
              className="pic"
              style={{ width: 22, height: 22, borderRadius: 6, background: "#0f766e", color: "#fff" }}
            >
              <Check size={15} strokeWidth={3} />
            </span>
          </div>
        ))}
      </div>
      <footer style={{ padding: "12px 16px 20px", background: "#fff", borderTop: "1px solid #e5e7eb" }}>
        <span className="button main" style={{ height: 48, fontSize: 16 }}>
          Importar 38 productos
        </span>
      </footer>
    </Screen>
  );
}
