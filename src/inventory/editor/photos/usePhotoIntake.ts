import { useEffect, useRef, useState } from "react";
import { requestNativeCameraPermission, requestNativePhotoLibraryPermission } from "../../../core/native/permissions";
import type { PhotoSubject } from "../../../goods/model/photoLimits";
import type { ShowNotification } from "../../../ui/feedback/notification";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import type { PhotographedProduct } from "../../media/mediaDescriptor";
import { findAdjustablePhoto, openNextPhoto } from "./photoQueue";
import { selectPhotos } from "./photoSelection";

type PhotoSource = "upload" | "camera";

/** The photos of a product, or of one of its parts, in their order. */
export interface PhotoList {
  subject: PhotoSubject;
  photos: readonly string[];
  changePhotos: (photos: string[]) => void;
  /** The stored product to which the photos belong. The device can have copies of them. */
  product?: PhotographedProduct;
}

/** What every place that takes photos needs to know about the store. */
export interface PhotoSettings {
  restaurantMode: boolean;
  photoAspectRatio: PhotoAspectRatio;
  showNotification: ShowNotification;
}

interface AdjustedPhoto {
  src: string | ImageBitmap;
  background: "transparent";
  /** The position of the photo in the list. Missing for a new one. */
  index?: number;
}

const PERMISSIONS = {
  camera: {
    request: requestNativeCameraPermission,
    refusal: "La camara no fue autorizada. Activa el permiso para tomar fotos.",
  },
  upload: {
    request: requestNativePhotoLibraryPermission,
    refusal: "Las fotos no fueron autorizadas. Activa el permiso para subir imagenes.",
  },
};

/**
 * Adds photos to a list. They are chosen or taken, and then adjusted one by one. Pass `dialogs` on to
 * `PhotoIntakeDialogs`.
 */
export function usePhotoIntake({ subject, photos, changePhotos, product }: PhotoList, settings: PhotoSettings) {
  const { restaurantMode, showNotification } = settings;
  const pickers = { upload: useRef<HTMLInputElement>(null), camera: useRef<HTMLInputElement>(null) };
  const [adjusted, setAdjusted] = useState<AdjustedPhoto | null>(null);
  const [waiting, setWaiting] = useState<readonly File[]>([]);
  const [isReading, setIsReading] = useState(false);
  useReleasedPhoto(adjusted?.src);

  const pick = async (source: PhotoSource) => {
    const { request, refusal } = PERMISSIONS[source];
    const isAllowed = await request().catch(() => false);
    if (isAllowed) requestAnimationFrame(() => pickers[source].current?.click());
    else showNotification(refusal, "error");
  };

  const openNext = async (files: readonly File[]) => {
    setIsReading(true);
    const next = await openNextPhoto(files);
    setIsReading(false);
    setWaiting(next.waiting);
    setAdjusted(next.photo ? { src: next.photo, background: "transparent" } : null);
    if (!next.photo && !adjusted) showNotification(describeFailure(files.length), "error");
    else if (next.skippedCount) showNotification(describeSkipped(next.skippedCount), "warning");
  };

  const receive = async (files: readonly File[]) => {
    const { accepted, notice } = selectPhotos(files, subject, photos.length, restaurantMode);
    if (notice) showNotification(notice.text, notice.type);
    if (accepted.length) await openNext(accepted);
  };

  const adjust = async (index: number) => {
    setWaiting([]);
    const src = await findAdjustablePhoto(photos[index] ?? "", index, product);
    setAdjusted({ src, background: "transparent", index });
  };

  const apply = async (photo: string) => {
    changePhotos(adjusted?.index === undefined ? [...photos, photo] : photos.with(adjusted.index, photo));
    await openNext(waiting);
  };

  const close = () => {
    setWaiting([]);
    setAdjusted(null);
  };

  return {
    pick,
    adjust,
    /** True while a photo is being prepared for the editor in which it is adjusted. */
    isReading,
    dialogs: {
      subject,
      photoAspectRatio: settings.photoAspectRatio,
      pickers,
      receive,
      adjusted,
      isReading,
      waitingCount: waiting.length,
      apply,
      skip: () => openNext(waiting),
      close,
    },
  };
}

/**
 * Frees the memory of an opened photo at once. It takes tens of megabytes, and a phone can't wait until the browser
 * frees them.
 */
function useReleasedPhoto(photo: AdjustedPhoto["src"] = ""): void {
  useEffect(() => (typeof photo === "string" ? undefined : () => photo.close()), [photo]);
}

function describeFailure(count: number): string {
  return count === 1
    ? "No se pudo procesar la foto seleccionada."
    : "No se pudo procesar ninguna de las fotos seleccionadas.";
}

function describeSkipped(count: number): string {
  return `Se omitio ${count} ${count === 1 ? "foto" : "fotos"} que no se pudo procesar. Las demas siguen disponibles.`;
}
