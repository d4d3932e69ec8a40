import type { PremiumPublicSection } from "../../../../store-design/builderSection";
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
  const { section, store } = props;
  const hasPicture = "imageUrl" in section.settings && (section.settings.imageUrl || getStorePicture(props));
  const settings = {
    ...section.settings,
    ...("title" in section.settings && { title: section.settings.title || NO_WORDS }),
    ...("imageUrl" in section.settings && !hasPicture && needsPicture(section) && { imageUrl: EMPTY_PICTURE }),
  };
  return <StoreOwnSection {...props} store={store} section={{ ...section, settings } as PremiumPublicSection} />;
}

const EMPTY_PICTURE = new URL(emptyPicture, location.href).href;

/** Covers have none but their own. */
const getStorePicture = ({ section, store }: CanvasContentsProps) =>
  section.type === "hero" ? "" : store.brand.coverImageUrl;

const needsPicture = ({ settings }: PremiumPublicSection) => !("layout" in settings) || settings.layout !== "centered";
