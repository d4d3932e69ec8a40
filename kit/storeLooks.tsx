/*
 * Renders sample storefronts in a grid, one row for each of three palettes and one column for each
 * of four looks. The outer component merges a look with a palette into a plain theme object, and
 * the inner one gives that object to resolvePremiumStorefrontTheme. The class names and inline
 * styles that come back are put on a wrapper, a product card and two buttons. No state is held
 * here, so the picture depends on the two constant lists and the resolver.
 */
import type { CSSProperties } from "react";
import { resolvePremiumStorefrontTheme } from "../src/store-design/storefrontTheme";
import { Section } from "./Section";
import "../src/online-store/storefront/storefront.css";

/**
 * The first palette names no colours, so that row shows what the resolver chooses by itself. Each
 * palette, turned into JSON, is its row's React key, so two equal palettes would clash.
 */
const palettes = [
  {},
  { primary: "#fde047", background: "#0b0f19", text: "#f8fafc" },
  { primary: "#b45309", background: "#fffbeb", text: "#451a03" },
];
/**
 * cardStyle is the React key within a row, so it has to differ between entries.
 */
const looks = [
  { cardStyle: "soft", buttonStyle: "rounded", typography: "system" },
  { cardStyle: "elevated", buttonStyle: "pill", typography: "display", radius: 28 },
  { cardStyle: "minimal", buttonStyle: "solid", typography: "mono", radius: 0, shadowStyle: "none" },
  { cardStyle: "editorial", buttonStyle: "outline", typography: "classic", radius: 4, shadowStyle: "deep" },
];

/** Cards and buttons of online stores with different styles and colours. */
export function StoreLooks() {
  return (
    <Section title="Estilos de la tienda en línea">
      {palettes.map((palette) => (
        <div key={JSON.stringify(palette)} className="grid gap-6 md:grid-cols-4">
          {looks.map((look) => (
            <Look key={look.cardStyle} theme={{ ...look, palette }} />
          ))}
        </div>
      ))}
    </Section>
  );
}

function Look({ theme }: { theme: object }) {
  // Twelve themes are resolved for one drawing of the grid: 3 palettes times 4 looks.
  const look = resolvePremiumStorefrontTheme(theme);
  return (
    <div
      className={`premium-design-system premium-storefront-runtime p-4 ${look.typographyClassName}`}
      style={look.rootStyle as CSSProperties}
    >
      <h3 className="mb-3 text-xl">Café de la montaña</h3>
      <div data-premium-product-card-style="true" className={`p-4 ${look.cardClassName}`} style={look.cardStyleObject}>
        <p>Tostado cada martes</p>
        <div className="mt-3 flex flex-wrap gap-2">
          <button
            type="button"
            className={`px-4 py-2 ${look.buttonPrimaryClassName}`}
            style={look.primaryButtonStyleObject}
          >
            Agregar
          </button>
          <button type="button" className={`px-4 py-2 ${look.buttonSecondaryClassName}`} style={look.buttonStyleObject}>
            Ver más
          </button>
        </div>
      </div>
    </div>
  );
}
