/*
 * Draws the header and hero of a catalog in each style, first for a store with everything filled
 * in and then for one with little more than a long name. Both catalogs are created once, with a
 * logo drawn on a canvas, and are shared by all the styles. A last hero shows the restaurant mode
 * with its about and contact actions hidden.
 */
import { useMemo } from "react";
import type { CatalogDisplayStyle } from "../src/catalog/displayStyle";
import { PublicCatalogHeader } from "../src/catalog/storefront/CatalogHeader";
import { PublicCatalogHero } from "../src/catalog/storefront/CatalogHero";
import type { CatalogHeroProps } from "../src/catalog/storefront/storefrontProps";
import { Section } from "./Section";
import { inventCatalog } from "./storefrontGoods";

const STYLES: CatalogDisplayStyle[] = ["classic", "list", "editorial"];
const SOCIAL_LINKS = ["Instagram", "TikTok", "Facebook"].map((network) => ({
  network,
  url: "https://example.com/luz",
}));
const nothing = () => {};

/** The top of a store's catalog, with and without a logo, a cart and a description. */
export function CatalogTops() {
  // Memoized so that the logo is drawn and encoded once, not at each render.
  const [withLogo, plain] = useMemo(() => {
    const about = { descriptionHtml: "<p>Tostamos desde 1998.</p>", slogan: "Café de montaña, tostado cada semana" };
    return [
      inventCatalog({ ...about, logoUrl: drawLogo() }),
      inventCatalog({ name: "Papelería y variedades La Esperanza del barrio" }),
    ];
  }, []);
  // What the heroes share; the type leaves out `catalog` because each hero adds its own.
  const hero: Omit<CatalogHeroProps, "catalog"> = {
    contactUrl: "https://wa.me/573001234567",
    onOpenAbout: nothing,
  };
  // The list style gets a count of 0 to show an empty cart. The plain header gets no cart handler
  // or social links at all.
  return (
    <Section title="Encabezados del catálogo">
      {STYLES.map((variant) => (
        <div key={variant} className="flex flex-col gap-4">
          <PublicCatalogHeader
            variant={variant}
            catalog={withLogo}
            socialLinks={SOCIAL_LINKS}
            onOpenCart={nothing}
            cartCount={variant === "list" ? 0 : 3}
          />
          <PublicCatalogHero
            {...hero}
            variant={variant}
            catalog={withLogo}
            socialLinks={SOCIAL_LINKS}
            onOpenOrderTracking={nothing}
          />
          <PublicCatalogHeader variant={variant} catalog={plain} />
          <PublicCatalogHero {...hero} variant={variant} catalog={plain} />
        </div>
      ))}
      <PublicCatalogHero
        {...hero}
        catalog={withLogo}
        restaurantMode
        hideAbout
        hideContactAction
        eyebrow="Restaurante"
      />
    </Section>
  );
}

function drawLogo(): string {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: 240, height: 240 });
  const pen = canvas.getContext("2d");
  // `getContext` returns null when the browser can't provide a context.
  if (!pen) throw new Error("canvas-unavailable");
  pen.fillStyle = "#fbbf24";
  // A radius of 110 around the centre of 240 leaves a margin of 10 on each side.
  pen.arc(120, 120, 110, 0, 2 * Math.PI);
  pen.fill();
  pen.fillStyle = "#111827";
  pen.font = "bold 120px sans-serif";
  pen.textAlign = "center";
  // `textAlign` centres the letter only sideways. The 162 is its baseline, so it lies below the
  // middle, 120, for the capital to look centred.
  pen.fillText("L", 120, 162);
  return canvas.toDataURL("image/png");
}
