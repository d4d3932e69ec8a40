import { drawRandomCharacters } from "../../../core/rules/codes";

const MEBIBYTE = 1_048_576;

/** The pictures that an online store shows of itself. A cover is any picture of its pages. */
export const premiumAssetRules = {
  logo: {
    folder: "brand/logo",
    label: "logo",
    /** `storage.rules` says the same. */
    maxBytes: MEBIBYTE,
    /** Smaller ones look coarse, and are taken all the same. */
    minWidth: 256,
    minHeight: 256,
    /** The longest side of one that is too heavy, and so is written anew. */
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

/** A drawing made of lines isn't among them: it can hold scripts. */
export const premiumAssetExtensions: Readonly<Record<string, string>> = {
  "image/jpeg": "jpg",
  "image/png": "png",
  "image/webp": "webp",
};

/** Why a file can't become a picture of the store; empty for one that can. Its weight is looked at once it was made lighter. */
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

/** How much of a logo's longer side the other may lack. */
const SQUARE_TOLERANCE = 0.18;

/** Advice on a picture that is taken all the same. */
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

/** Never the same twice: browsers keep a picture for good. */
export function buildPremiumAssetStoragePath(storeId: string, type: PremiumAssetType, contentType: string): string {
  const store = storeId.trim();
  if (!STORE_ID.test(store)) throw new Error("StoreId invalido para asset premium.");
  const { folder } = premiumAssetRules[type];
  return `premiumStores/${store}/${folder}/${createPremiumAssetFileId()}.${premiumAssetExtensions[contentType] ?? "webp"}`;
}

function createPremiumAssetFileId(): string {
  // Pages opened over plain HTTP in the local network have no UUIDs.
  const id = globalThis.crypto?.randomUUID?.() ?? Date.now().toString(36) + drawRandomCharacters(12);
  return id.replaceAll("-", "").slice(0, 24);
}
