/*
 * Draws a section through StoreOwnSection, with a placeholder as its imageUrl if it would lack a
 * picture. That takes three things: it isn't a preview, neither the section nor the store has a
 * picture to show, and the layout isn't centered. The placeholder goes into a copy, so the owner's
 * settings stay untouched.
 */
import type { PremiumPublicSection } from "../../../../store-design/builderSection";
import { hasShownProducts } from "../../../storefront/builderSections/ProductPhotos";
import { hasRoomForProducts } from "../../../storefront/sections/heroes/landingLooks";
import type { CanvasContentsProps } from "./canvasContents";
import emptyPicture from "./emptyPicture.png";
import { StoreOwnSection } from "./StoreOwnSection";

/** Shows the owner a placeholder where a picture is still missing. */
export function PicturedSection(props: CanvasContentsProps) {
  const { section, isPreview } = props;
  const hasPicture = ("imageUrl" in section.settings && section.settings.imageUrl) || showsStorePicture(props);
  if (isPreview || hasPicture || !needsPicture(section)) return <StoreOwnSection {...props} />;
  const settings = { ...section.settings, imageUrl: EMPTY_PICTURE };
  return <StoreOwnSection {...props} section={{ ...section, settings } as PremiumPublicSection} />;
}

const EMPTY_PICTURE = new URL(emptyPicture, location.href).href;

/**
 * A hero is judged by product photos alone. The store's cover counts for the other types, and for
 * an image section nothing but the cover does.
 */
function showsStorePicture({ section, store, shop }: CanvasContentsProps): boolean {
  const showsProducts = hasShownProducts(shop.products);
  if (section.type === "hero") {
    return showsProducts && hasRoomForProducts(shop.shelf.storefrontStyle, section.settings.layout);
  }
  return store.brand.coverImageUrl !== "" || (showsProducts && section.type !== "image");
}

/**
 * Settings without any layout count as needing a picture too.
 */
const needsPicture = ({ settings }: PremiumPublicSection) => !("layout" in settings) || settings.layout !== "centered";
