import { drawRandomCharacters } from "../../../core/rules/codes";

const MEBIBYTE = 1_048_576;

/** The rules for the pictures of an online store. A "cover" is any picture on its pages. */
export const premiumAssetRules = {
  logo: {
    folder: "brand/logo",
    label: "logo",
    /** Must be the same as in `storage.rules`. */
    maxBytes: MEBIBYTE,
    /** Smaller pictures look coarse, but are accepted. */
    minWidth: 256,
    minHeight: 256,
    /** The longest side after a picture that is too heavy was made smaller. */
    maxSide: 1_600,
    recommended: "512x512 o 1024x1024",
  },
  cover: {
    folder: "brand/cover",
    label: "portada",
    maxBytes: 3 * MEBIBYTE,
    minWidth: 1_200,
    minHeight: 500,
    maxSide: 2_400,
    recommended: "1600x700",
  },
  ogImage: {
    folder: "seo/og",
    label: "OG image",
    maxBytes: 2 * MEBIBYTE,
    minWidth: 600,
    minHeight: 315,
    maxSide: 2_000,
    recommended: "1200x630",
  },
} as const;

export type PremiumAssetType = keyof typeof premiumAssetRules;

/** SVG isn't accepted, since it can contain scripts. */
export const premiumAssetExtensions: Readonly<Record<string, string>> = {
  "image/jpeg": "jpg",
  "image/png": "png",
  "image/webp": "webp",
};

/**
 * Returns why a file can't be used as a picture, or an empty text. Its size is checked only after it was made smaller.
 */
export function findPremiumAssetFault({ name, type, size }: Pick<File, "name" | "type" | "size">): string {
  const extension = premiumAssetExtensions[type.trim().toLowerCase()];
  const ending = getFileNameExtension(name);
  if (!extension) return "Solo se permiten imagenes JPG, PNG o WEBP.";
  if (ending === "svg") return "SVG no esta permitido sin sanitizacion formal.";
  if (size <= 0) return "El archivo esta vacio.";
  if (!ending) return "La imagen debe tener extension jpg, jpeg, png o webp.";
  return ending.replace("jpeg", "jpg") === extension ? "" : "La extension no coincide con el MIME validado.";
}

const getFileNameExtension = (name: string): string => /\.([a-z\d]+)$/.exec(name.toLowerCase())?.[1] ?? "";

export function findPremiumAssetWeightFault({ size }: Pick<File, "size">, type: PremiumAssetType): string {
  const { label, maxBytes } = premiumAssetRules[type];
  return size > maxBytes ? `${label} supera el limite de ${maxBytes / MEBIBYTE} MB.` : "";
}

/** By how much of the longer side a logo may differ from a square. */
const SQUARE_TOLERANCE = 0.18;

/** Returns advice on a picture that is accepted nevertheless. */
export function checkPremiumAssetDimensions(
  { width, height }: { width: number; height: number },
  type: PremiumAssetType,
): string[] {
  const { label, minWidth, minHeight } = premiumAssetRules[type];
  const warnings: string[] = [];
  if (width < minWidth || height < minHeight) {
    const advised = `${minWidth}x${minHeight}px`;
    warnings.push(`La resolucion recomendada para ${label} es ${advised}. Quorvi adaptara la imagen automaticamente.`);
  }
  if (type === "logo" && Math.abs(width - height) > SQUARE_TOLERANCE * Math.max(width, height)) {
    warnings.push("El logo no es cuadrado; podria verse recortado.");
  }
  return warnings;
}

const STORE_ID = /^[\w-]{1,160}$/;

/** Returns a new path each time, since browsers cache a picture forever. */
export function buildPremiumAssetStoragePath(storeId: string, type: PremiumAssetType, contentType: string): string {
  const store = storeId.trim();
  if (!STORE_ID.test(store)) throw new Error("StoreId invalido para asset premium.");
  const { folder } = premiumAssetRules[type];
  return `premiumStores/${store}/${folder}/${createPremiumAssetFileId()}.${premiumAssetExtensions[contentType] ?? "webp"}`;
}

function createPremiumAssetFileId(): string {
  // `randomUUID` is missing on pages that are opened over plain HTTP in the local network.
  const id = globalThis.crypto?.randomUUID?.() ?? Date.now().toString(36) + drawRandomCharacters(12);
  return id.replaceAll("-", "").slice(0, 24);
}
