/*
 * Draws a text with a picture, side by side or stacked, for both the textImage and the gallery
 * sections. The store's style picks the proportions, corners and ground, while the owner's
 * settings pick the words, layout and image. The picture is either a set of product photos or a
 * single image, and the two never appear together.
 */
import { use } from "react";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import { makePale } from "../sections/grounds";
import { StoreSection } from "../sections/StoreSection";
import { sectionLooks } from "../sections/sectionLooks";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { ProductPhotos, useShownProducts } from "./ProductPhotos";
import { SectionPicture } from "./SectionPicture";

/**
 * What a storefront style changes in this section. Styles without an eyebrow or marks draw no
 * small line and add no data attributes.
 */
interface StoryLook {
  eyebrow?: string;
  marks?: Record<`data-${string}`, string>;
  /** The widths of picture and text, for a picture on the left or on the right. */
  sides: { imageLeft: string; imageRight: string };
  frame: string;
}

const EQUAL = { imageLeft: "md:grid-cols-2", imageRight: "md:grid-cols-2" };
/**
 * The wider column follows the picture: 1.5fr comes first when it is on the left and second when
 * it is on the right.
 */
const WIDE_PICTURE = { imageLeft: "md:grid-cols-[1.5fr_1fr]", imageRight: "md:grid-cols-[1fr_1.5fr]" };
const ROUND = "rounded-(--premium-radius)";

const storyLooks: Record<PremiumStorefrontStyle, StoryLook> = {
  standard: { sides: EQUAL, frame: ROUND },
  "modern-commerce": { sides: EQUAL, frame: ROUND },
  "fashion-commerce": { sides: WIDE_PICTURE, frame: "" },
  "immersive-commerce": {
    marks: { "data-premium-immersive-section": "story" },
    sides: WIDE_PICTURE,
    frame: ROUND,
  },
  "structured-commerce": {
    sides: { imageLeft: "md:grid-cols-[1fr_1.8fr]", imageRight: "md:grid-cols-[1.8fr_1fr]" },
    frame: ROUND,
  },
  "institutional-commerce": {
    eyebrow: "Una experiencia pensada para ti",
    marks: { "data-premium-institutional-section": "promotion" },
    sides: EQUAL,
    frame: ROUND,
  },
  "studio-scheduling": {
    eyebrow: "Nuestra forma de cuidar cada detalle",
    marks: { "data-premium-studio-section": "story" },
    sides: EQUAL,
    frame: "rounded-[max(16px,var(--premium-radius))]",
  },
};

/**
 * Shows a text about the store with a picture. If the owner has chosen none, photos of products are shown, since the
 * cover's picture is already on the same page. If there are none either, the text stands alone.
 */
export function PictureAndText({ settings, store }: SectionProps<"textImage"> | SectionProps<"gallery">) {
  const { brand, restaurantMode } = store;
  const { palette, storefrontStyle } = use(StoreLook);
  const { eyebrow, marks, sides, frame } = storyLooks[storefrontStyle];
  const look = sectionLooks[storefrontStyle];
  const usualTitle = restaurantMode ? "Un restaurante con identidad propia" : "Una tienda con identidad propia";
  // The usual words apply only when there are no settings at all. A title that the owner has
  // emptied stays empty.
  const { title, text } = settings ?? { title: usualTitle, text: brand.description };
  const hasWords = Boolean(title || text);
  const layout = settings?.layout ?? "imageRight";
  // The two layouts ask for different sets, to avoid repeating photos on a page. With nine
  // products, textImage gets the fourth to sixth and gallery the seventh to ninth; with six,
  // gallery gets the first three.
  const goods = useShownProducts(layout === "stacked" ? "gallery" : "textImage");
  // Photos stand in only for an image that existing settings lack. Without settings this stays
  // empty, and the cover is used.
  const shown = settings && !settings.imageUrl ? goods : [];
  const imageUrl = settings?.imageUrl || brand.coverImageUrl;
  const hasPicture = shown.length > 0 || imageUrl !== "";
  // Columns need both parts, so a lone text or picture keeps a single one. This also rules out
  // "stacked", which has no entry in sides, and so makes the cast below hold.
  const isBeside = hasWords && hasPicture && layout !== "stacked";
  // The text comes first in the markup, so small screens show it above the picture. From the md
  // width on, this order moves the picture to the left.
  const place = layout === "imageLeft" ? "md:-order-1" : "";
  const grounds: Partial<Record<PremiumStorefrontStyle, string>> = {
    "institutional-commerce": "#ffffff",
    "studio-scheduling": makePale(palette.accent),
  };
  if (!hasWords && !hasPicture) return null;
  return (
    <StoreSection ground={grounds[storefrontStyle]} {...marks}>
      <div className={`grid items-center gap-x-12 gap-y-7 lg:gap-x-16 ${isBeside ? sides[layout as "imageLeft"] : ""}`}>
        {hasWords && (
          <div
            data-premium-builder-edit-target="content"
            className={`min-w-0 ${isBeside ? "" : "max-w-3xl"} ${look.isCentred ? "max-md:text-center" : ""}`}
          >
            {eyebrow && title && <p className={`mb-3 text-(--section-mark) ${look.eyebrow}`}>{eyebrow}</p>}
            {title && <h2 className={look.title}>{title}</h2>}
            {text && (
              <p className={`mt-4 whitespace-pre-line text-current/85 leading-relaxed first:mt-0 ${look.text}`}>
                {text}
              </p>
            )}
          </div>
        )}
        {shown.length > 0 ? (
          <ProductPhotos
            products={shown}
            isRow={!isBeside}
            className={`${frame} ${isBeside ? "aspect-4/3" : ""} ${place}`}
          />
        ) : (
          imageUrl && <SectionPicture settings={settings} src={imageUrl} className={`aspect-4/3 ${frame} ${place}`} />
        )}
      </div>
    </StoreSection>
  );
}
