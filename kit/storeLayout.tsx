/*
 * Renders a section tree, as a store builder would save it, with the storefront's own renderer and
 * styles. Small helpers build the nodes, and the tree is put together once while the module loads,
 * so the helpers and constants must be declared before it. Below the tree, a single cropped
 * picture is drawn inside the same styled wrapper.
 */
import type { CSSProperties } from "react";
import { SectionPicture } from "../src/online-store/storefront/builderSections/SectionPicture";
import { PremiumBuilderLayoutRenderer } from "../src/online-store/storefront/layout/PremiumBuilderLayoutRenderer";
import { buildPremiumDesignTokenVariables } from "../src/store-design/designSystem/tokenVariables";
import { normalizePremiumImageCrop } from "../src/store-design/imageFraming";
import { Section } from "./Section";
import "../src/online-store/storefront/storefront.css";

/**
 * Makes a leaf with a kind and props, unlike containers, which have a nodeType and children. It
 * carries no id. The tag defaults to a paragraph, and headings pass their own.
 */
const text = (words: string, as = "p", style = {}) => ({ kind: "text", props: { text: words, as }, style });
/**
 * The extra fields are spread last, which is how a container gets its mode, settings, style and
 * rules for phones. Without them it is a plain wrapper, such as "fila".
 */
const box = (id: string, children: object[], rest = {}) => ({ id, nodeType: "container", children, ...rest });
/**
 * Shared by the message and by each reason, so a change to the gap moves both.
 */
const column = { mode: "flex", settings: { direction: "column", gap: 12 } };

/**
 * Built from the page's origin to give an absolute address that works on whatever host serves the
 * page.
 */
const PHOTO = `${location.origin}/landing-real-owner/catalogo-real.jpg`;
/**
 * One box is made for each entry, and the grid that holds them has four columns, so four entries
 * fill exactly one row. A fifth would begin a second row.
 */
const REASONS = ["Tostado cada martes", "De una sola finca", "Molido a tu gusto", "Envío en el día"];

/**
 * A section as an owner would build it: a cover in two columns, four reasons to buy, and a note that is hidden on
 * phones.
 */
const tree = [
  {
    id: "arriba",
    nodeType: "section",
    responsive: { mobile: { style: { padding: { top: 12, right: 12, bottom: 12, left: 12 } } } },
    children: [
      box(
        "portada",
        [
          box(
            "mensaje",
            [
              text("Café de la montaña a tu mesa", "h1"),
              text("Lo cultivamos en Salento, lo tostamos aquí y te lo llevamos hoy."),
              { id: "comprar", kind: "button", props: { label: "Ver cafés", href: "#cafes" } },
              {
                kind: "link",
                props: { label: "https://finca.example/visitas-guiadas-a-la-cosecha", href: "https://finca.example" },
              },
            ],
            column,
          ),
          {
            id: "foto",
            kind: "image",
            props: { src: PHOTO, alt: "Café" },
          },
        ],
        {
          mode: "grid",
          settings: { columns: 2, minColumnWidth: 280 },
          style: { width: "full" },
          responsive: { mobile: { style: { margin: { left: 16, right: 16 } } } },
        },
      ),
    ],
  },
  {
    nodeType: "section",
    style: { padding: { top: 32, right: 16, bottom: 32, left: 16 }, backgroundColor: "#f5f5f4" },
    children: [
      box("fila", [
        box(
          "razones",
          REASONS.map((reason, index) =>
            box(`razon-${index}`, [text(reason, "h3"), text("Sin intermediarios.")], column),
          ),
          { mode: "grid", settings: { columns: 4 } },
        ),
      ]),
      { ...box("nota", [text("Abrimos de lunes a sábado.")]), responsive: { mobile: { hidden: true } } },
    ],
  },
];

/** Freely built sections as buyers see them. */
export function StoreLayouts() {
  // The design variables are set on the wrapper because CSS custom properties are inherited, so
  // both the tree and the picture can use them. The empty object passes no choices of an owner's
  // own. The cast is there because React's style type does not list custom properties. The picture
  // is turned by 90 degrees and enlarged 1.5 times, and its crop goes through the normalizer
  // before it reaches the component.
  return (
    <Section title="Sección libre de la tienda en línea">
      <div
        className="premium-design-system premium-storefront-runtime"
        style={buildPremiumDesignTokenVariables({}) as CSSProperties}
      >
        <PremiumBuilderLayoutRenderer value={tree} mode="storefront" breakpoint="auto" />
        <SectionPicture
          settings={{ imageCrop: normalizePremiumImageCrop({ zoom: 1.5, rotation: 90 }), animation: "fade" }}
          src={PHOTO}
          className="h-40"
        />
      </div>
    </Section>
  );
}
