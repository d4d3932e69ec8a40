/*
 * Sets the store's texts beside a framed picture, with a small white note overlapping the
 * picture's lower edge. `paintGround` gives the section the page's background and the text colours
 * that suit it, which the parts inside inherit. The note has a background of its own and therefore
 * gets its own text colours. The frame is drawn whether or not there is a photo, as `HeroPhoto`
 * fills it with products, the logo or a shop icon instead.
 */
import { ShieldCheck, Store } from "lucide-react";
import { use } from "react";
import type { SectionProps } from "../../storefrontProps";
import { StoreLook } from "../../storeLook";
import { paintGround, writeOn } from "../grounds";
import { HeroActions, HeroPhoto, HeroTitle, VerifiedBadge } from "./HeroParts";
import { describeHero } from "./heroContents";

/**
 * The cover of the style "institutional-commerce": who sells here and how to ask them, beside a picture of the place.
 */
export function PremiumInstitutionalHero({ settings, store }: SectionProps<"hero">) {
  // Changes only the wording of the badge and the note; the arrangement is the same for
  // restaurants and shops.
  const { restaurantMode } = store;
  const { palette, sectionWidthClassName } = use(StoreLook);
  // Values the section leaves unset come from the brand, but an empty string counts as set. An
  // emptied subtitle therefore removes its paragraph, and an emptied label its button.
  const hero = describeHero(settings, store);
  // `writeOn` is called again for the note because its white doesn't follow the palette. On a dark
  // page with white texts, the inherited colour would vanish there; `pickReadable` turns it down
  // and returns #111111. `HeroActions` gets no `ground`, since its buttons stand on the page's own
  // background.
  return (
    <section
      id="premium-store-hero"
      data-premium-institutional-hero="true"
      className="py-8 sm:py-12 lg:py-16"
      style={paintGround(palette, palette.background)}
    >
      <div
        className={`mx-auto grid items-center gap-x-12 gap-y-9 px-4 lg:grid-cols-[1fr_minmax(28rem,1.15fr)] ${sectionWidthClassName}`}
      >
        <div data-premium-builder-edit-target="content" className="min-w-0">
          <p className="flex flex-wrap items-center gap-x-4 gap-y-2 font-semibold text-small">
            <span className="inline-flex items-center gap-1.5 rounded-full bg-(--premium-primary) px-3 py-1.5 text-(--premium-primary-contrast)">
              <Store size={15} aria-hidden />
              {restaurantMode ? "Restaurante premium" : "Tienda online premium"}
            </span>
            <VerifiedBadge store={store} className="text-(--section-mark)" />
          </p>
          <HeroTitle
            hero={hero}
            store={store}
            className="mt-5 text-[clamp(1.875rem,1.35rem+2.6vw,3.25rem)] leading-[1.1] font-bold"
          />
          {hero.subtitle && (
            <p className="mt-4 max-w-xl text-[clamp(1rem,0.95rem+0.3vw,1.1875rem)] leading-relaxed text-current/80">
              {hero.subtitle}
            </p>
          )}
          <HeroActions hero={hero} store={store} className="mt-7" />
        </div>
        <div className="group relative min-w-0 pb-8">
          <div className="aspect-[16/10] overflow-hidden rounded-[max(8px,var(--premium-radius))] bg-[color-mix(in_srgb,var(--premium-primary)_10%,white)]">
            <HeroPhoto
              hero={hero}
              store={store}
              className="size-full transition-transform duration-700 motion-safe:group-hover:scale-[1.025]"
              fallbackClassName="grid size-full place-items-center text-(--premium-primary)"
            />
          </div>
          <p
            className="absolute bottom-0 left-4 flex max-w-[calc(100%-2rem)] items-center gap-3 rounded-[max(8px,var(--premium-radius))] bg-white p-3 pr-5 shadow-black/10 shadow-xl sm:left-6"
            style={writeOn(palette, "#ffffff")}
          >
            <span className="grid size-11 shrink-0 place-items-center rounded-[inherit] bg-(--premium-primary) text-(--premium-primary-contrast)">
              <ShieldCheck size={22} aria-hidden />
            </span>
            <span className="min-w-0 text-body">
              <span className="block font-semibold text-(--section-mark) text-caption uppercase tracking-wide">
                {restaurantMode ? "Pedido informado" : "Compra informada"}
              </span>
              {restaurantMode ? "Menú conectado con Quorvi" : "Productos conectados con Quorvi"}
            </span>
          </p>
        </div>
      </div>
    </section>
  );
}
