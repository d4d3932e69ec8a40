import { type ChangeEvent, useState } from "react";
import type { CatalogPictureValues } from "../../catalog/settings/catalogPictureSettings";
import { addIdentityPhoto, type IdentityReviewValues } from "../../catalog/settings/identityReviewSettings";
import type { CatalogCategory } from "../../inventory/model/catalogCategories";
import type { LogoEditorModalProps, LogoEditorSource } from "../../ui/images/LogoEditorModal";
import { readLogoFile } from "../../ui/images/readLogoFile";

const IDENTITY_FIELDS = {
  verificationFront: "catalogVerificationFront",
  verificationBack: "catalogVerificationBack",
  verificationSelfie: "catalogVerificationSelfie",
} as const;

type IdentityPhoto = keyof typeof IDENTITY_FIELDS;

const CATEGORY = "catalogCategory:";

/** What a picture is for: the cover of a category, or one of the photos that prove who the owner is. */
export type CatalogImageTarget = `${typeof CATEGORY}${string}` | IdentityPhoto;

type CatalogPictures = Pick<CatalogPictureValues, "catalogCategories"> & IdentityReviewValues;

interface CatalogImageRequest extends LogoEditorSource {
  /** Or whoever takes the adjusted picture. */
  target: CatalogImageTarget | ((dataUrl: string) => void);
}

const MAX_CATALOG_IMAGE_BYTES = 307_200;

interface CatalogImageForm {
  values: Pick<CatalogPictures, "catalogCategories"> & Partial<IdentityReviewValues>;
  change: (patch: Partial<CatalogPictures>) => void;
  showNotification: (message: string, type: "error") => void;
  /** What the person is told of a file that is no picture. */
  failure?: string;
}

/** The catalog's pictures on their way into the form. `editor` is for the one `LogoEditorModal` that adjusts them all. */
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
    // So that the same file can be chosen again.
    input.value = "";
  }

  function editCatalogCategoryImage({ id, imageUrl }: CatalogCategory): void {
    if (imageUrl) setRequest({ src: imageUrl, background: "transparent", target: `${CATEGORY}${id}` });
  }

  /** Of the page about the store, whose blocks keep their pictures themselves. */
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
  if (!isIdentityPhoto(target)) {
    const cover = { imageUrl: dataUrl, updatedAt: new Date().toISOString() };
    const id = target.slice(CATEGORY.length);
    const catalogCategories = values.catalogCategories.map((category) =>
      category.id === id ? { ...category, ...cover } : category,
    );
    return { catalogCategories };
  }
  return addIdentityPhoto(values, IDENTITY_FIELDS[target], dataUrl);
}

function isIdentityPhoto(target: CatalogImageTarget): target is IdentityPhoto {
  return target in IDENTITY_FIELDS;
}
