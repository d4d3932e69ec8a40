/*
 * Draws a full-height dark cover whose main heading is the store's name rather than the section's
 * title. `describeHero` settles texts and picture, and `darken` the colour beneath them. A photo
 * goes behind the texts; without one, product photos stand beside them, and without products the
 * plain dark colour remains. The layers rely on order: photo and black veil share one negative
 * level inside the isolated section, so the veil must follow the photo to darken it.
 */
import { Sparkles } from "lucide-react";
import { use } from "react";
import { ProductPhotos, useShownProducts } from "../../builderSections/ProductPhotos";
import type { SectionProps } from "../../storefrontProps";
import { StoreLook } from "../../storeLook";
import { darken } from "../grounds";
import { getTitleClass, HeroActions, type HeroFact, HeroPhoto, VerifiedBadge } from "./HeroParts";
import { describeHero } from "./heroContents";

/**
 * The cover of the style "immersive-commerce": a dark picture as large as the screen, which moves slightly, with the
 * store's name on it.
 */
export function PremiumImmersiveHero({ settings, store }: SectionProps<"hero">) {
  const { brand, restaurantMode } = store;
  const { palette, sectionWidthClassName: width } = use(StoreLook);
  // No labels of its own are passed, so where the section sets none, the buttons use the brand's.
  const hero = describeHero(settings, store);
  // The section's texts are fixed to white, so the colour below them has to be dark whatever the
  // owner chose. `darken` keeps the secondary colour only from a contrast of 12 with white: a
  // white secondary colour has a contrast of 1 and becomes #111111. The same value goes to
  // `HeroActions`, because the buttons stand here and not on the page's background.
  const ground = darken(palette);
  // Called even when there is a photo and the result goes unused, since a React hook must run on
  // each render in the same order.
  const goods = useShownProducts("hero");
  // Decides three things together: the second column on large screens, the smaller size of the
  // name and the product photos themselves. They have to agree, or the name would keep its full
  // size in half the width.
  const hasGoods = !hero.imageUrl && goods.length > 0;
  // If the title is just the store's name, another text is shown, since the name would appear twice.
  const lead = hero.title === brand.name ? "Una seleccion creada para descubrir algo nuevo" : hero.title;
  // The name's size has an order of precedence: `getTitleClass` comes first, and `BESIDE_GOODS`
  // counts only when that returns an empty string. A name with "Comercializadora" has a word of 16
  // letters, more than 12, so it gets the small size with or without products beside it. An
  // emptied title leaves `lead` empty, and its paragraph is left out.
  return (
    <section
      id="premium-store-hero"
      data-premium-immersive-hero="true"
      className="relative isolate flex min-h-[min(48rem,calc(100svh-4rem))] flex-col overflow-hidden text-white"
      style={{ backgroundColor: ground }}
    >
      {hero.imageUrl && (
        <HeroPhoto
          isGround
          hero={hero}
          store={store}
          className="premium-hero-drift absolute inset-0 -z-10 size-full"
          fallbackClassName="hidden"
        />
      )}
      <div aria-hidden className="absolute inset-0 -z-10 bg-black/60" />
      <div
        aria-hidden
        className="absolute inset-y-0 right-[12%] left-[12%] -z-10 border-white/15 border-x max-md:hidden"
      />
      <div
        className={`mx-auto grid w-full flex-1 content-center items-center gap-10 px-4 py-14 ${hasGoods ? "lg:grid-cols-2" : ""} ${width}`}
      >
        <div data-premium-builder-edit-target="content" className="premium-hero-copy min-w-0">
          <p className="flex flex-wrap items-center gap-3 text-small">
            <span className="inline-flex items-center gap-2">
              <Sparkles size={16} aria-hidden />
              {restaurantMode ? "Menú premium" : "Coleccion premium"}
            </span>
            <VerifiedBadge store={store} className="border-white/40 border-l pl-3" />
          </p>
          <h1
            className={`mt-5 max-w-5xl text-[clamp(3rem,1.6rem+7.4vw,8rem)] leading-[0.92] font-semibold text-balance wrap-break-word ${getTitleClass(brand.name) || (hasGoods ? BESIDE_GOODS : "")}`}
          >
            {brand.name}
          </h1>
          {lead && (
            <p className="mt-6 max-w-2xl text-[clamp(1.25rem,1.05rem+1vw,1.875rem)] leading-snug text-balance">
              {lead}
            </p>
          )}
          {hero.subtitle && <p className="mt-3 max-w-xl text-input text-white/85 leading-relaxed">{hero.subtitle}</p>}
          <HeroActions
            hero={hero}
            store={store}
            ground={ground}
            aboutLabel={restaurantMode ? "Conocer el restaurante" : "Conocer la marca"}
            className="mt-9"
          />
        </div>
        {hasGoods && (
          <ProductPhotos
            products={goods}
            priority
            className="aspect-[4/3] sm:max-lg:aspect-[2/1] rounded-(--premium-radius) bg-transparent!"
          />
        )}
      </div>
      <dl className={`mx-auto grid w-full border-white/20 border-t px-4 text-body sm:grid-cols-3 ${width}`}>
        {listFacts(store.updatedLabel, restaurantMode).map(({ label, text }) => (
          <div
            key={label}
            className="border-white/20 py-3 not-first:border-t sm:px-5 sm:py-5 sm:not-first:border-t-0 sm:not-first:border-l sm:first:pl-0"
          >
            <dt className="font-semibold">{label}</dt>
            <dd className="text-white/80">{text}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

/** Smaller, since a name that is one long word has to fit into half the screen. */
const BESIDE_GOODS = "lg:text-[clamp(3rem,1rem+4.4vw,6rem)]!";

/**
 * The labels serve as React keys, so the three of one list must differ, including the one that
 * comes from the store. The grid has three columns from the `sm` width on, which a fourth fact
 * would break into a second row.
 */
const listFacts = (updatedLabel: string, restaurantMode: boolean): HeroFact[] =>
  restaurantMode
    ? [
        { label: updatedLabel, text: "Disponibilidad conectada" },
        { label: "Pedido claro", text: "Platos, adiciones y pedido" },
        { label: "Atencion directa", text: "Acompañamiento del restaurante" },
      ]
    : [
        { label: updatedLabel, text: "Inventario conectado" },
        { label: "Compra clara", text: "Productos, opciones y carrito" },
        { label: "Atencion directa", text: "Acompanamiento de la tienda" },
      ];
