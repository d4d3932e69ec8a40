/*
 * Stacks centred texts above a wide picture that stands on a band of the accent colour. Texts and
 * picture come from `describeHero`, with button labels of this cover's own as the fallback.
 * `paintGround` colours the section, and the small line at the top uses the `--section-mark` it
 * sets.
 */
import { Sparkles } from "lucide-react";
import { use } from "react";
import type { SectionProps } from "../../storefrontProps";
import { StoreLook } from "../../storeLook";
import { paintGround } from "../grounds";
import { HeroActions, HeroPhoto, HeroTitle } from "./HeroParts";
import { describeHero } from "./heroContents";

/**
 * The cover of the style "studio-scheduling": a few centred words, and below them a wide picture on the store's accent
 * colour.
 */
export function PremiumStudioHero({ settings, store }: SectionProps<"hero">) {
  const { palette, sectionWidthClassName } = use(StoreLook);
  // `LABELS` takes the place of the brand's labels only where the section has none. A label the
  // owner emptied stays empty, and `HeroActions` leaves that button out.
  const hero = describeHero(settings, store, LABELS);
  // The accent band starts 18% down, so the picture rises above it. Both are positioned without a
  // level, so the band has to come first to lie behind the picture.
  return (
    <section
      data-premium-studio-hero="true"
      className="pt-12 pb-10 sm:pt-20 sm:pb-16"
      style={paintGround(palette, palette.background)}
    >
      <div data-premium-builder-edit-target="content" className="mx-auto max-w-3xl px-5 text-center">
        <p className="flex items-center justify-center gap-2 text-(--section-mark) text-small">
          <Sparkles size={16} aria-hidden />
          Experiencia premium
        </p>
        <HeroTitle
          hero={hero}
          store={store}
          className="mt-4 text-[clamp(2.25rem,1.6rem+3.4vw,4.25rem)] leading-[1.05] font-normal"
        />
        {hero.subtitle && (
          <p className="mx-auto mt-5 max-w-xl text-[clamp(1rem,0.95rem+0.3vw,1.1875rem)] leading-relaxed text-current/80 text-pretty">
            {hero.subtitle}
          </p>
        )}
        <HeroActions hero={hero} store={store} className="mt-8 justify-center" />
      </div>
      <div className="relative mt-10 sm:mt-14">
        <div
          aria-hidden
          className="absolute inset-x-0 top-[18%] bottom-0 opacity-55"
          style={{ backgroundColor: palette.accent }}
        />
        <div className={`relative mx-auto px-4 pb-8 sm:pb-12 ${sectionWidthClassName}`}>
          <div
            data-premium-animation={hero.animation}
            className="aspect-video overflow-hidden rounded-[min(var(--premium-radius),12px)] bg-[color-mix(in_srgb,var(--premium-accent)_12%,white)] sm:aspect-[16/8]"
          >
            <HeroPhoto
              hero={hero}
              store={store}
              className="size-full"
              fallbackClassName="grid size-full place-items-center text-(--premium-accent)"
            />
          </div>
        </div>
      </div>
    </section>
  );
}

/**
 * Both labels are needed: this object replaces the default of `describeHero` as a whole, so the
 * brand's wouldn't fill in for a missing one.
 */
const LABELS = { primary: "Explorar servicios", secondary: "Hablar con el equipo" };
