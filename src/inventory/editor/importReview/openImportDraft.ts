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
  /** True if the category of the product couldn't be created. The person was told why. */
  lacksCategory: boolean;
}

/** Prepares an imported product for the form, with its photos. If its category doesn't exist, it is created. */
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

/** Photos that can't be read any more are left out, and the form shows the others. */
async function readPhotos({ photoFiles }: ImportedProductDraft): Promise<Map<string, string | never[]>> {
  const reading = [...(photoFiles ?? [])].map(async ([address, file]) => {
    return [address, await readBlobAsDataUrl(file).catch(() => [])] as const;
  });
  return new Map(await Promise.all(reading));
}

/** Returns null, after telling the person why, if the category couldn't be created. */
async function findCategory(draft: ImportedProductDraft, store: DraftStore): Promise<string | null> {
  const { createCategory, showNotification } = store;
  const name = toText(draft.categoryName).trim();
  // Somebody may have deleted the product's category while it was waiting.
  const named = { categoryId: toText(draft.categoryId), categoryName: name };
  const known = resolveProductCategoryId(named, store.catalogCategories);
  if (known || !name || !createCategory) return known;
  const failure = `No se pudo crear la categoría detectada: ${name}. Puedes seleccionarla en el producto.`;
  const creation = { name, create: createCategory, missingName: failure, failure, showNotification };
  return (await createInline(creation))?.id ?? null;
}

/** Decodes character references, because some pages leave them in a plain text, as in "Café &amp; pan". */
const readDescription = (text: string) =>
  text && sanitizeAllowedHtml(text).replace(/&amp;(#\d+|#x[\da-f]+|[a-z]+\d*);/gi, "&$1;");
