import { PHOTO_LIMITS, type PhotoSubject } from "../../../goods/model/photoLimits";

interface PhotoSelection {
  accepted: File[];
  /** What the person should know about the selection. */
  notice?: { text: string; type: "warning" | "error" };
}

/**
 * Selects those of the chosen files for which there is room. A product takes all of them: the person sees them side by
 * side, and removes the surplus before saving.
 */
export function selectPhotos(
  files: readonly File[],
  subject: PhotoSubject,
  photoCount: number,
  restaurantMode: boolean,
): PhotoSelection {
  const photos = files.filter(({ type }) => type.startsWith("image/"));
  const room = Math.max(0, PHOTO_LIMITS[subject] - photoCount);
  const excess = photos.length - room;
  if (excess <= 0) return { accepted: photos };
  if (subject === "product") {
    return {
      accepted: photos,
      notice: { text: describeExcess(photoCount + photos.length, restaurantMode), type: "warning" },
    };
  }
  const text = restaurantMode ? RESTAURANT_LIMITS[subject] : SHOP_LIMITS[subject];
  return { accepted: photos.slice(0, room), notice: { text: `Quorvi permite ${text}.`, type: "error" } };
}

function describeExcess(photoCount: number, restaurantMode: boolean): string {
  const excess = photoCount - PHOTO_LIMITS.product;
  const photos = `${excess} ${excess === 1 ? "foto" : "fotos"}`;
  return restaurantMode
    ? `Selección recibida. El plato o bebida quedará pasado por ${photos}; elimina excedentes antes de guardar.`
    : `Seleccion recibida. El producto quedara pasado por ${photos}; elimina excedentes antes de guardar.`;
}

const SHOP_LIMITS = {
  component: "una foto por componente",
  variant: `hasta ${PHOTO_LIMITS.variant} fotos por variable`,
  addon: `hasta ${PHOTO_LIMITS.addon} fotos por opcional`,
};

const RESTAURANT_LIMITS: typeof SHOP_LIMITS = {
  component: "una foto por ingrediente o preparación",
  variant: `hasta ${PHOTO_LIMITS.variant} fotos por presentación`,
  addon: `hasta ${PHOTO_LIMITS.addon} fotos por adición`,
};
