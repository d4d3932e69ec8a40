import { ArrowRight, BadgeCheck, MessageCircle, Store } from "lucide-react";
import type { CSSProperties } from "react";
import { ProgressiveImage } from "../../../../catalog/photos/ProgressiveImage";
import {
  getPremiumImageFitStyle,
  getPremiumImageMaskStyle,
  getPremiumImageMediaStyle,
  isPremiumImageCropped,
} from "../../../../store-design/imageFraming";
import { ProductPhotos, useShownProducts } from "../../builderSections/ProductPhotos";
import type { SectionSurroundings } from "../../storefrontProps";
import { BUTTON_SHAPE, StoreLink } from "../StoreLink";
import type { HeroContents } from "./heroContents";

interface HeroPartProps {
  hero: HeroContents;
  store: SectionSurroundings;
}

interface HeroPhotoProps extends HeroPartProps {
  className: string;
  /** The classes of what is shown when there is no photo. */
  fallbackClassName: string;
  /** True when the photo lies behind the texts. Then it is only decoration, and screen readers skip it. */
  isGround?: boolean;
}

/** The cover's photo. It is loaded at once, since it is usually the largest thing that visitors see first. */
export function HeroPhoto({ hero, store, className, fallbackClassName, isGround = false }: HeroPhotoProps) {
  const { logoUrl } = store.brand;
  const goods = useShownProducts("hero");
  if (!hero.imageUrl && goods.length > 0 && !isGround) {
    return <ProductPhotos products={goods} priority className="size-full" />;
  }
  if (!hero.imageUrl) {
    return (
      <div data-premium-builder-edit-target="media" className={fallbackClassName}>
        {logoUrl ? (
          <ProgressiveImage src={logoUrl} alt="" loading="eager" className="max-h-36 max-w-1/2 object-contain" />
        ) : (
          <Store size={72} strokeWidth={1} aria-hidden />
        )}
      </div>
    );
  }
  const { framing } = hero;
  const target = { "data-premium-builder-edit-target": "media" };
  const photo = {
    // The photo is its own preview: on a slow line, its upper half is visible long before the rest.
    previewSrc: hero.imageUrl,
    src: hero.imageUrl,
    alt: isGround ? "" : hero.altText,
    loading: "eager",
    fetchPriority: "high",
    iconSize: 48,
    fallbackClassName,
  } as const;
  if (!isPremiumImageCropped(framing.imageCrop)) {
    const style = getPremiumImageFitStyle(framing) as CSSProperties;
    return <ProgressiveImage {...photo} {...target} style={style} className={className} />;
  }
  // A photo behind the whole cover keeps its shape.
  const mask = isGround ? undefined : (getPremiumImageMaskStyle(framing.imageCrop) as CSSProperties);
  return (
    <div {...target} className={`overflow-hidden ${className}`} style={mask}>
      <ProgressiveImage {...photo} style={getPremiumImageMediaStyle(framing) as CSSProperties} className="size-full" />
    </div>
  );
}

/** Shown for stores that Quorvi has verified. */
export function VerifiedBadge({ store, className = "" }: { store: SectionSurroundings; className?: string }) {
  if (!store.config.approved || !store.brand.showVerifiedBadge) return null;
  return (
    <span className={`inline-flex items-center gap-1.5 ${className}`}>
      <BadgeCheck size={16} aria-hidden />
      {store.restaurantMode ? "Restaurante verificado" : "Tienda verificada"}
    </span>
  );
}

interface HeroTitleProps extends HeroPartProps {
  className: string;
}

/** The page's main heading. If the cover has no title, it is the store's name, only for screen readers. */
export function HeroTitle({ hero: { title }, store, className }: HeroTitleProps) {
  if (!title) return <h1 className="sr-only">{store.brand.name}</h1>;
  return <h1 className={`text-balance ${className} ${getTitleClass(title)}`}>{title}</h1>;
}

interface HeroActionsProps extends HeroPartProps {
  ground?: string;
  /** Names the button that opens the store's description. It is only shown when there is one. */
  aboutLabel?: string;
  className?: string;
}

export function HeroActions({ hero, store, ground, aboutLabel, className = "" }: HeroActionsProps) {
  const { contactUrl, brand, onOpenAbout } = store;
  return (
    <div className={`flex flex-wrap gap-3 empty:hidden max-sm:*:w-full ${className}`}>
      {hero.primaryLabel && (
        <StoreLink isMain ground={ground} href="#premium-products">
          {hero.primaryLabel}
          <ArrowRight size={18} aria-hidden className="shrink-0" />
        </StoreLink>
      )}
      {contactUrl && hero.secondaryLabel && (
        <StoreLink ground={ground} href={contactUrl} isElsewhere>
          <MessageCircle size={18} aria-hidden className="shrink-0" />
          {hero.secondaryLabel}
        </StoreLink>
      )}
      {aboutLabel && brand.description && (
        <button type="button" onClick={onOpenAbout} className={`${BUTTON_SHAPE} px-2! underline underline-offset-4`}>
          {aboutLabel}
        </button>
      )}
    </div>
  );
}

/** One of the three things that buyers can count on. */
export interface HeroFact {
  label: string;
  text: string;
}

/** Makes long titles smaller: a name such as "Distribuidora y Comercializadora ..." would fill a phone's screen. */
export function getTitleClass(title: string): string {
  const longestWord = Math.max(...title.split(/\s+/).map(({ length }) => length));
  return title.length > 45 || longestWord > 12 ? "text-[clamp(1.5rem,1.1rem+2vw,2.75rem)]! hyphens-auto" : "";
}
