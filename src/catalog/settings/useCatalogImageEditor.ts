import { type ChangeEvent, useState } from "react";
import type { CatalogCategory } from "../../goods/model/catalogCategories";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { LogoEditorModalProps, LogoEditorSource } from "../../ui/images/LogoEditorModal";
import { readLogoFile } from "../../ui/images/readLogoFile";
import type { CatalogPictureValues } from "./catalogPictureSettings";
import { updateCategory } from "./categories/categoryEdits";
import { addIdentityPhoto, type IdentityReviewValues, identityPhotos } from "./identityReviewSettings";

const CATEGORY = "catalogCategory:";

/** What a picture is used for: the cover of a category, or one of the photos that prove the owner's identity. */
type CatalogImageTarget = `${typeof CATEGORY}${string}` | (typeof identityPhotos)[number]["target"];

type CatalogPictures = Pick<CatalogPictureValues, "catalogCategories"> & IdentityReviewValues;

interface CatalogImageRequest extends LogoEditorSource {
  /** The use of the picture, or the function that receives the adjusted one. */
  target: CatalogImageTarget | ((dataUrl: string) => void);
}

const MAX_CATALOG_IMAGE_BYTES = 307_200;

interface CatalogImageForm {
  values: Pick<CatalogPictures, "catalogCategories"> & Partial<IdentityReviewValues>;
  change: (patch: Partial<CatalogPictures>) => void;
  showNotification: ShowNotification;
  /** The message for a file that isn't a picture. */
  failure?: string;
}

/**
 * Handles the selection and editing of the catalog's pictures in the form. Pass `editor` to one `LogoEditorModal`,
 * which is used for all of them.
 */
export function useCatalogImageEditor({
  values,
  change,
  showNotification,
  failure = "No se pudo procesar la imagen",
}: CatalogImageForm) {
  const [request, setRequest] = useState<CatalogImageRequest | null>(null);
  const close = () => setRequest(null);

  async function openCatalogImageEditor(event: ChangeEvent<HTMLInputElement>, target: CatalogImageTarget) {
    const input = event.target;
    const file = input.files?.[0];
    if (!file) return;
    try {
      setRequest({ ...(await readLogoFile(file)), target });
    } catch {
      showNotification(failure, "error");
    }
    // Without this, choosing the same file again wouldn't trigger a change.
    input.value = "";
  }

  function editCatalogCategoryImage({ id, imageUrl }: CatalogCategory): void {
    if (imageUrl) setRequest({ src: imageUrl, background: "transparent", target: `${CATEGORY}${id}` });
  }

  /** Edits a picture of the page about the store. Its blocks store their pictures themselves. */
  function editCatalogAboutBlockImage(imageUrl: string, keep: (dataUrl: string) => void): void {
    if (imageUrl.trim()) setRequest({ src: imageUrl.trim(), background: "transparent", target: keep });
  }

  function saveCatalogImageEdit(dataUrl: string): void {
    if (!request) return;
    const { target } = request;
    if (typeof target === "function") target(dataUrl);
    else change(placePicture(target, dataUrl, values));
    close();
  }

  const editor: LogoEditorModalProps = {
    editor: request,
    title: "Ajustar imagen",
    saveLabel: typeof request?.target === "function" ? "Guardar" : "Usar imagen",
    maxBytes: MAX_CATALOG_IMAGE_BYTES,
    onSave: ({ dataUrl }) => saveCatalogImageEdit(dataUrl),
    onCancel: close,
    backLayerId: "admin:catalog-image-editor",
    backLayerPriority: 940,
  };
  return { editor, openCatalogImageEditor, editCatalogCategoryImage, editCatalogAboutBlockImage };
}

function placePicture(
  target: CatalogImageTarget,
  dataUrl: string,
  values: CatalogImageForm["values"],
): Partial<CatalogPictures> {
  const identityPhoto = identityPhotos.find((photo) => photo.target === target);
  if (identityPhoto) return addIdentityPhoto(values, identityPhoto.field, dataUrl);
  const id = target.slice(CATEGORY.length);
  return { catalogCategories: updateCategory(values.catalogCategories, id, { imageUrl: dataUrl }) };
}
