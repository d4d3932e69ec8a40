/*
 * Draws one cover in several arrangements, taking nearly all classes from the look that
 * `chooseLandingLook` returns. First it settles whether there is a photo, then whether products
 * may take its place, then the look and the panel's colour. Section and panel are painted
 * separately: texts inside the panel follow its colour, while the facts outside it keep those of
 * the page. `settings` may be missing, and then the brand's values and no particular layout apply.
 */
import { ClipboardCheck, MessageCircle, RefreshCw, ShoppingBag } from "lucide-react";
import { use } from "react";
import { ProgressiveImage } from "../../../../catalog/photos/ProgressiveImage";
import { ProductPhotos, useShownProducts } from "../../builderSections/ProductPhotos";
import type { SectionProps } from "../../storefrontProps";
import { StoreLook } from "../../storeLook";
import { darken, paintGround } from "../grounds";
import { HeroActions, type HeroFact, HeroPhoto, HeroTitle, VerifiedBadge } from "./HeroParts";
import { describeHero } from "./heroContents";
import { chooseLandingLook, hasRoomForProducts } from "./landingLooks";

/** Tells who sells here and what, with a link to the products. Each style arranges it differently. */
export function PremiumLandingHero({ settings, store }: SectionProps<"hero">) {
  const { brand, restaurantMode } = store;
  const { palette, storefrontStyle, sectionWidthClassName } = use(StoreLook);
  const hero = describeHero(settings, store);
  const hasPhoto = hero.imageUrl !== "";
  // Stays outside the condition below, because a React hook must run on every render.
  const goods = useShownProducts("hero");
  // Products need a look that keeps its picture beside the texts. "modern-commerce" shows them
  // unless its layout is "centered"; "standard" never does, as its picture lies behind the texts.
  const showsGoods = !hasPhoto && goods.length > 0 && hasRoomForProducts(storefrontStyle, settings?.layout);
  // Read from the settings and not from the look, so the texts are centred even without a photo,
  // when the look ignores the layout.
  const isCentred = settings?.layout === "centered";
  // The layout's changes are laid over the style's look and replace only the fields they name.
  // "modern-commerce" with "centered" and a photo gets a dark panel with the photo behind the
  // texts; without a photo it keeps its secondary colour.
  const look = chooseLandingLook(storefrontStyle, hasPhoto ? settings?.layout : undefined);
  // For "page" this is undefined: the panel then paints nothing, shows the section's background
  // and inherits its text colours, and the buttons get no `ground` of their own.
  const ground = { dark: darken(palette), secondary: palette.secondary, page: undefined }[look.ground];
  // With neither photo nor products, a panel meant for a picture at the side drops its least
  // height and second column, so no gap is left. A look with the photo behind the texts keeps its
  // height even then. An empty `frame` also leaves out the width class, so "fashion-commerce"
  // spans the whole screen.
  return (
    <section id="premium-store-hero" className="pb-6" style={paintGround(palette, palette.background)}>
      <div className={`${look.frame} ${look.frame && sectionWidthClassName}`}>
        <div
          className={`relative isolate overflow-hidden ${look.panel} ${hasPhoto || showsGoods || look.isPhotoGround ? "" : "min-h-0! grid-cols-1!"}`}
          style={ground ? paintGround(palette, ground) : undefined}
        >
          {hasPhoto && (
            <HeroPhoto
              hero={hero}
              store={store}
              isGround={look.isPhotoGround}
              className={look.photo}
              // Takes the same space as the photo, so that nothing moves when the photo is loaded.
              fallbackClassName={look.isPhotoGround ? "hidden" : `grid place-items-center bg-current/5 ${look.photo}`}
            />
          )}
          {showsGoods && <ProductPhotos products={goods} priority className={`max-lg:aspect-video! ${look.photo}`} />}
          {hasPhoto && look.isPhotoGround && (
            <div aria-hidden className={`absolute inset-0 -z-10 ${isCentred ? EVEN_VEIL : VEIL}`} />
          )}
          <div
            data-premium-builder-edit-target="content"
            className={`min-w-0 ${look.copy} ${isCentred ? CENTRED : ""}`}
          >
            <p className={`flex flex-wrap items-center gap-x-4 gap-y-1.5 ${look.badges}`}>
              <span className="inline-flex items-center gap-1.5">
                <ShoppingBag size={16} aria-hidden />
                {restaurantMode ? "Restaurante premium" : "Tienda premium"}
              </span>
              <VerifiedBadge store={store} />
            </p>
            {brand.logoUrl && (
              <ProgressiveImage
                src={brand.logoUrl}
                alt=""
                loading="eager"
                iconSize={26}
                className={`bg-white object-contain ${look.logo}`}
                fallbackClassName={`grid place-items-center bg-white text-gray-950/50 ${look.logo}`}
              />
            )}
            <HeroTitle hero={hero} store={store} className={look.title} />
            {hero.subtitle && <p className={`text-current/85 text-pretty ${look.subtitle}`}>{hero.subtitle}</p>}
            <HeroActions
              hero={hero}
              store={store}
              ground={ground}
              aboutLabel={restaurantMode ? "Conocer el restaurante" : "Conocer la tienda"}
              className={look.actions}
            />
          </div>
        </div>
        {brand.showStats && (
          <ul className={look.facts}>
            {listFacts(store.updatedLabel, restaurantMode).map(({ label, text }, place) => (
              <li key={label} className={look.fact}>
                <span className={`text-(--section-mark) ${look.factIcon}`}>{FACT_ICONS[place]}</span>
                <span className="min-w-0">
                  <span className="block text-caption text-current/75 uppercase tracking-wide">{label}</span>
                  <span className="font-semibold">{text}</span>
                </span>
              </li>
            ))}
          </ul>
        )}
      </div>
    </section>
  );
}

/**
 * `text-center` alone doesn't move flex items or blocks with a maximum width, so the direct
 * children also get automatic margins and centred rows.
 */
const CENTRED = "text-center *:mx-auto *:justify-center";

/**
 * Darkens the photo so that white text is readable on it. On phones this covers the whole photo, on computers the left
 * side.
 */
const VEIL =
  "bg-[linear-gradient(to_top,rgb(0_0_0/90%),rgb(0_0_0/72%)_50%,rgb(0_0_0/55%))] md:bg-[linear-gradient(115deg,rgb(0_0_0/92%),rgb(0_0_0/62%)_65%,rgb(0_0_0/18%))]";

/**
 * Equally dark everywhere, because centred texts reach into the right side, where `VEIL` thins out
 * to 18% on wider screens.
 */
const EVEN_VEIL = "bg-black/65";

/**
 * Matched to the facts by position alone: the first icon belongs to the store's update label, the
 * last to direct contact. Reordering `listFacts` means reordering these too.
 */
const FACT_ICONS = [RefreshCw, ClipboardCheck, MessageCircle].map((Icon) => (
  <Icon key={Icon.displayName} size={24} strokeWidth={1.7} aria-hidden />
));

/**
 * Both lists need the same length and order as `FACT_ICONS`, and labels that differ, since they
 * are the React keys.
 */
const listFacts = (updatedLabel: string, restaurantMode: boolean): HeroFact[] =>
  restaurantMode
    ? [
        { label: updatedLabel, text: "Menú y disponibilidad visibles" },
        { label: "Pedido claro", text: "Pedido + datos del comensal" },
        { label: "Atencion directa", text: "WhatsApp del restaurante" },
      ]
    : [
        { label: updatedLabel, text: "Stock y productos visibles" },
        { label: "Pedido asistido", text: "Carrito + datos del cliente" },
        { label: "Atencion directa", text: "WhatsApp de la tienda" },
      ];
