/*
 * Shows a product's variants and add-ons with their prices and photos, and reports what the buyer
 * picks. The selection belongs to the parent: it comes in as `selection` and changes through
 * `onVariantChange` and `onAddonToggle`, so nothing chosen is stored here. The state held here is
 * the set of photos now open. `Variants` and `Addons` hand their photos up through `onOpenPhotos`,
 * and one lightbox serves them both.
 */
import { memo, useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { sanitizeImageSource } from "../../../core/rules/safeAddresses";
import { getLineUnitPrice } from "../../../goods/menu/productPrices";
import { getAddonKey, getAddonPrice } from "../../../goods/model/productAddons";
import type { ProductAddon, ProductVariant } from "../../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { QuorviNativeSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { fillScreen } from "../../photos/fillScreen";
import { PublicImageLightbox } from "../../photos/ImageLightbox";
import { PhotoThumbnail } from "../../photos/PhotoThumbnail";
import { MarqueeText } from "../merchandising/MarqueeText";
import type { ProductDetailProps, StorefrontProduct } from "../storefrontProps";
import { useHourlyPrices } from "../useHourlyPrices";
import { countOrderableUnits } from "./productState";

interface ProductOptionsPickerProps
  extends Pick<
    ProductDetailProps,
    "selection" | "photoAspectRatio" | "restaurantMode" | "editorialMode" | "onVariantChange" | "onAddonToggle"
  > {
  product: StorefrontProduct;
  watermarkSettings?: unknown;
}

/**
 * The photos of one option, with the place of the one being shown. No photos are open while the
 * state is null.
 */
interface OpenPhotos {
  images: readonly string[];
  index: number;
}

/** Lets the buyer choose a variant and add-ons of a product. */
export const PublicProductOptionsPicker = memo(function PublicProductOptionsPicker(props: ProductOptionsPickerProps) {
  const { product, watermarkSettings } = props;
  // Called for its effect and not for a result, since the prices are read further down with
  // `getLineUnitPrice`. As a hook it has to stay outside any condition.
  useHourlyPrices(product);
  const [open, setOpen] = useState<OpenPhotos | null>(null);
  // Starts at the first photo each time, whichever photo was seen last.
  const openPhotos = (images: readonly string[]) => {
    setOpen({ images, index: 0 });
    fillScreen();
  };
  const variants = getSelectableVariants(product);
  // Custom add-ons aren't offered here. If a product has no others, the whole section is left out.
  const addons = product.addons.filter((addon: ProductAddon) => addon.type !== "custom");
  // The lightbox stays mounted, and gets no photos and a null index while nothing is open. Moving
  // to another photo copies the open state, so the list stays and just the index changes. The
  // check of `open` ignores a change of photo when nothing is open.
  return (
    <>
      {variants.length > 0 && <Variants {...props} variants={variants} onOpenPhotos={openPhotos} />}
      {addons.length > 0 && <Addons {...props} addons={addons} onOpenPhotos={openPhotos} />}
      <PublicImageLightbox
        images={open?.images ?? []}
        index={open?.index ?? null}
        onIndexChange={(index) => open && setOpen({ ...open, index })}
        onClose={() => setOpen(null)}
        zIndex={780}
        watermarkSettings={watermarkSettings}
      />
    </>
  );
});

/** Returns the photos of a variant or an add-on. */
function getOptionImageList({ images, image }: { images?: string[]; image?: string }): string[] {
  // The single `image` counts only if the list is missing or empty: with `images: []` and `image:
  // "a.jpg"` that one photo is used. Addresses that are empty after sanitizing are dropped, so an
  // option without photos gives an empty list and callers can go by its length.
  return (images?.length ? images : [image]).map(sanitizeImageSource).filter(Boolean);
}

interface PhotoOpener {
  onOpenPhotos: (images: readonly string[]) => void;
}

interface VariantsProps extends ProductOptionsPickerProps, PhotoOpener {
  variants: readonly ProductVariant[];
}

function Variants({ variants, onOpenPhotos, ...props }: VariantsProps) {
  const { product, restaurantMode = false, editorialMode = false, photoAspectRatio, watermarkSettings } = props;
  // Prepares the choices once for both ways of showing them. The empty list stands for no add-ons,
  // so the price is that of the variant alone, whatever is ticked below. The key is what comes
  // back through `onVariantChange` and what `selection.variantId` is compared with, so both have
  // to use `getVariantKey`.
  const choices = variants.map((variant) => ({
    key: getVariantKey(variant),
    name: variant.name,
    price: formatMoney(getLineUnitPrice(product, [], variant)),
    isSoldOut: countOrderableUnits(product, variant) === 0,
  }));
  // Both components take the same props, so either can be drawn below. They are defined at the top
  // level of the module; if they were made in here, React would mount them again in each render.
  const Choice = editorialMode ? VariantButtons : VariantSelect;
  const photos = variants.map((variant) => {
    return { key: getVariantKey(variant), name: variant.name, images: getOptionImageList(variant) };
  });
  // A variant without photos is missing from the row of thumbnails, but can still be chosen above
  // it.
  const pictured = photos.filter(({ images }) => images.length > 0);
  // A thumbnail opens the photos of its own variant and leaves the selection as it is.
  return (
    <section className="flex min-w-0 flex-col gap-2">
      <h3 className="font-semibold">{restaurantMode ? "Presentación" : "Variable"}</h3>
      <Choice {...props} choices={choices} />
      {pictured.length > 0 && (
        <ul className="sideways-row -m-1 flex gap-2 overscroll-x-contain p-1">
          {pictured.map(({ key, name, images }) => (
            <li key={key} className="shrink-0">
              <PhotoThumbnail
                src={images[0] ?? ""}
                label={`Ver fotos de ${name}`}
                photoAspectRatio={photoAspectRatio}
                watermarkSettings={watermarkSettings}
                onClick={() => onOpenPhotos(images)}
                className="w-14"
              />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * What a choice needs to be drawn, worked out beforehand, so that the select and the buttons can't
 * differ in price or stock.
 */
interface VariantChoiceProps extends ProductOptionsPickerProps {
  choices: { key: string; name: string; price: string; isSoldOut: boolean }[];
}

function VariantSelect({ choices, selection, restaurantMode, onVariantChange }: VariantChoiceProps) {
  const name = restaurantMode ? "Elegir presentación" : "Elegir variable";
  // The price is part of the label because an option holds nothing but text. Sold-out variants
  // stay in the list, disabled, so the buyer sees that they exist.
  return (
    <QuorviNativeSelect
      value={selection.variantId}
      aria-label={name}
      modalTitle={name}
      placeholder={name}
      wrapOptionLabels
      onChange={({ target }) => onVariantChange(target.value)}
    >
      {choices.map(({ key, name, price, isSoldOut }) => (
        <option key={key} value={key} disabled={isSoldOut}>
          {`${name} - ${price}`}
        </option>
      ))}
    </QuorviNativeSelect>
  );
}

function VariantButtons({ choices, selection, restaurantMode, onVariantChange }: VariantChoiceProps) {
  // `aria-pressed` tells screen readers which variant is chosen and also drives the border and the
  // ring, so the look can't differ from what is announced. Pressing the chosen button again
  // reports the same key, so a variant is replaced by another and not switched off.
  return (
    <fieldset
      aria-label={restaurantMode ? "Elegir presentación" : "Elegir variable"}
      className="grid grid-cols-2 gap-2 sm:grid-cols-3"
    >
      {choices.map(({ key, name, price, isSoldOut }) => (
        <button
          key={key}
          type="button"
          aria-pressed={key === selection.variantId}
          disabled={isSoldOut}
          onClick={() => onVariantChange(key)}
          className="min-h-11 min-w-0 rounded-control border border-line px-3 py-2 text-left enabled:hover:border-ink disabled:text-muted disabled:line-through disabled:opacity-60 aria-pressed:border-ink aria-pressed:ring-1 aria-pressed:ring-ink"
        >
          <span className="block font-medium">
            <MarqueeText>{name}</MarqueeText>
          </span>
          <span className="block text-muted text-small tabular-nums">{price}</span>
        </button>
      ))}
    </fieldset>
  );
}

interface AddonsProps extends ProductOptionsPickerProps, PhotoOpener {
  addons: readonly ProductAddon[];
}

function Addons({ addons, onOpenPhotos, ...props }: AddonsProps) {
  const { selection, restaurantMode = false, photoAspectRatio, watermarkSettings, onAddonToggle } = props;
  return (
    <section className="flex min-w-0 flex-col gap-2">
      <h3 className="font-semibold">{restaurantMode ? "Adiciones" : "Opcionales"}</h3>
      <ul className="flex flex-col divide-y divide-line rounded-card border border-line">
        {addons.map((addon) => {
          // The same key identifies the add-on in `selection.addonIds` and in `onAddonToggle`.
          // With another key here the box would not show what was ticked.
          const key = getAddonKey(addon);
          // An add-on without photos has an empty list, and its row then starts with the checkbox.
          const images = getOptionImageList(addon);
          // The thumbnail stands outside the checkbox, so looking at photos doesn't tick the
          // add-on. The tick follows `selection`, and a click just reports the state wanted, so
          // the box changes once the parent has taken it over. Nothing here limits how many
          // add-ons are chosen.
          return (
            <li key={key} className="flex items-center gap-3 px-3 py-1">
              {images[0] && (
                <PhotoThumbnail
                  src={images[0]}
                  label={`Ver fotos de ${addon.name}`}
                  photoAspectRatio={photoAspectRatio}
                  watermarkSettings={watermarkSettings}
                  onClick={() => onOpenPhotos(images)}
                  className="w-11"
                />
              )}
              <QuorviCheckbox
                label={addon.name}
                description={<span className="tabular-nums">+{formatMoney(getAddonPrice(addon))}</span>}
                checked={selection.addonIds.includes(key)}
                onChange={({ target }) => onAddonToggle(key, target.checked)}
                className="min-w-0 flex-1"
              />
            </li>
          );
        })}
      </ul>
    </section>
  );
}
