import { sanitizeAllowedHtml } from "../../../core/rules/richText/sanitizeRichText";
import { toText } from "../../../core/rules/text";
import { resolveProductCategoryId } from "../../../goods/model/catalogCategories";
import { listPhotos } from "../../../goods/model/productPhotos";
import { readBlobAsDataUrl } from "../../import/hostedSiteImage";
import { createInline } from "../inlineCreation";
import type { ProductEditorInputs } from "../productEditor";
import { blankProductForm, type ProductForm } from "../productForm";
import { adoptFields } from "../unsavedProduct";
import type { ImportedProductDraft } from "./importDraft";

type DraftStore = Pick<ProductEditorInputs, "catalogCategories" | "createCategory" | "showNotification">;

interface OpenedDraft {
  form: ProductForm;
  /** The person was told why the category that it names couldn't be made. */
  lacksCategory: boolean;
}

/** An imported product as somebody completes it, with its photos, and in a category that is made for it where there is none. */
export async function openImportDraft(draft: ImportedProductDraft, store: DraftStore): Promise<OpenedDraft> {
  const [photos, categoryId] = await Promise.all([readPhotos(draft), findCategory(draft, store)]);
  const showPhotos = <Part extends Parameters<typeof listPhotos>[0]>(part: Part) => {
    const images = listPhotos(part).flatMap((address) => photos.get(address) ?? address);
    return { ...part, image: images[0] ?? "", images };
  };
  const form = adoptFields(blankProductForm, showPhotos(draft));
  return {
    form: {
      ...form,
      inventoryItemType: "product",
      categoryId: categoryId ?? "",
      description: readDescription(form.description),
      variants: form.variants.map(showPhotos),
      addons: form.addons.map(showPhotos),
      __importReceiptContext: draft.__importReceiptContext,
    },
    lacksCategory: categoryId === null,
  };
}

/** One that can't be read any more is left out, and the form shows what there is. */
async function readPhotos({ photoFiles }: ImportedProductDraft): Promise<Map<string, string | never[]>> {
  const reading = [...(photoFiles ?? [])].map(async ([address, file]) => {
    return [address, await readBlobAsDataUrl(file).catch(() => [])] as const;
  });
  return new Map(await Promise.all(reading));
}

/** Null, after saying why, when it should have been made. */
async function findCategory(draft: ImportedProductDraft, store: DraftStore): Promise<string | null> {
  const { createCategory, showNotification } = store;
  const name = toText(draft.categoryName).trim();
  // While it waited, somebody may have deleted the one that it was in.
  const named = { categoryId: toText(draft.categoryId), categoryName: name };
  const known = resolveProductCategoryId(named, store.catalogCategories);
  if (known || !name || !createCategory) return known;
  const failure = `No se pudo crear la categoría detectada: ${name}. Puedes seleccionarla en el producto.`;
  const creation = { name, create: createCategory, missingName: failure, failure, showNotification };
  return (await createInline(creation))?.id ?? null;
}

/** Pages leave their references in a plain text: "Café &amp; pan". */
const readDescription = (text: string) =>
  text && sanitizeAllowedHtml(text).replace(/&amp;(#\d+|#x[\da-f]+|[a-z]+\d*);/gi, "&$1;");
