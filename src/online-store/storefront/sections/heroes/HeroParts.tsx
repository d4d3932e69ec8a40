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
  /** Of what stands there without a photo. */
  fallbackClassName: string;
  /** A ground for what is written on it says nothing itself. */
  isGround?: boolean;
}

/** Mostly the largest thing that a visitor sees first: it waits for nothing. */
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
    // The photo itself, as it comes: a visitor on a slow line sees its upper half long before the rest.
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
  // The ground of a whole cover has no other form.
  const mask = isGround ? undefined : (getPremiumImageMaskStyle(framing.imageCrop) as CSSProperties);
  return (
    <div {...target} className={`overflow-hidden ${className}`} style={mask}>
      <ProgressiveImage {...photo} style={getPremiumImageMediaStyle(framing) as CSSProperties} className="size-full" />
    </div>
  );
}

/** Quorvi's people have looked at this store. */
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

/** The page's first heading. Without a title on the cover it is the store's name, for those who can't see the page. */
export function HeroTitle({ hero: { title }, store, className }: HeroTitleProps) {
  if (!title) return <h1 className="sr-only">{store.brand.name}</h1>;
  return <h1 className={`text-balance ${className} ${getTitleClass(title)}`}>{title}</h1>;
}

interface HeroActionsProps extends HeroPartProps {
  ground?: string;
  /** Opens what the store says of itself. Only where it says something. */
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

/** What a buyer can count on, in threes. */
export interface HeroFact {
  label: string;
  text: string;
}

/** Shop signs are long: "Distribuidora y Comercializadora ..." in a cover's letters would fill a phone. */
export function getTitleClass(title: string): string {
  const longestWord = Math.max(...title.split(/\s+/).map(({ length }) => length));
  return title.length > 45 || longestWord > 12 ? "text-[clamp(1.5rem,1.1rem+2vw,2.75rem)]! hyphens-auto" : "";
}
