import type { PremiumPublicSection } from "../../../../store-design/builderSection";
import { hasShownProducts } from "../../../storefront/builderSections/ProductPhotos";
import { hasRoomForProducts } from "../../../storefront/sections/heroes/landingLooks";
import type { CanvasContentsProps } from "./canvasContents";
import emptyPicture from "./emptyPicture.png";
import { StoreOwnSection } from "./StoreOwnSection";

/** Takes the line of a title, and says nothing. */
const NO_WORDS = "\u200B";

/**
 * What its owner emptied is empty here, where buyers read the store's usual words. Where a picture will be, one stands that
 * says so.
 */
export function PicturedSection(props: CanvasContentsProps) {
  const { section } = props;
  const hasPicture = "imageUrl" in section.settings && (section.settings.imageUrl || showsStorePicture(props));
  const settings = {
    ...section.settings,
    ...("title" in section.settings && { title: section.settings.title || NO_WORDS }),
    ...("imageUrl" in section.settings && !hasPicture && needsPicture(section) && { imageUrl: EMPTY_PICTURE }),
  };
  return <StoreOwnSection {...props} section={{ ...section, settings } as PremiumPublicSection} />;
}

const EMPTY_PICTURE = new URL(emptyPicture, location.href).href;

function showsStorePicture({ section, store, shop }: CanvasContentsProps): boolean {
  const showsProducts = hasShownProducts(shop.products);
  if (section.type === "hero") {
    return showsProducts && hasRoomForProducts(shop.shelf.storefrontStyle, section.settings.layout);
  }
  return store.brand.coverImageUrl !== "" || (showsProducts && section.type !== "image");
}

const needsPicture = ({ settings }: PremiumPublicSection) => !("layout" in settings) || settings.layout !== "centered";
