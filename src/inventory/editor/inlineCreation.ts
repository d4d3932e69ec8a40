import type { ProductEditorInputs } from "./productEditor";
import type { ProductForm } from "./productForm";

type Notify = Pick<ProductEditorInputs, "showNotification">;

interface InlineCreation<Created> extends Notify {
  name: string;
  create: (name: string) => Promise<Created | null>;
  missingName: string;
  failure: string;
}

/**
 * Creates something that a product needs while its form stays open. Returns null, after telling the person why, if
 * nothing was created.
 */
export async function createInline<Created>(creation: InlineCreation<Created>): Promise<Created | null> {
  const { create, missingName, failure, showNotification } = creation;
  const name = creation.name.trim();
  if (!name) {
    showNotification(missingName, "error");
    return null;
  }
  try {
    return await create(name);
  } catch (error) {
    console.error("Inline creation failed:", error);
    showNotification(failure, "error");
    return null;
  }
}

/** Creates a category, and returns the fields that put the product into it. */
export async function createProductCategory(
  name: string,
  { create, showNotification }: Notify & { create: NonNullable<ProductEditorInputs["createCategory"]> },
): Promise<Partial<ProductForm> | null> {
  const category = await createInline({
    name,
    create,
    missingName: "Escribe el nombre de la categoria.",
    failure: "No se pudo crear la categoria.",
    showNotification,
  });
  return category && { categoryId: category.id, subcategoryName: "" };
}

/** Creates a supplier, and returns the product's fields for it. */
export async function createProductSupplier(
  name: string,
  productId: string | undefined,
  { create, showNotification }: Notify & { create: NonNullable<ProductEditorInputs["createSupplier"]> },
): Promise<Partial<ProductForm> | null> {
  const supplier = await createInline({
    name,
    create: (supplierName) => create(supplierName, productId ? [productId] : []),
    missingName: "Escribe el nombre del proveedor.",
    failure: "No se pudo crear el proveedor.",
    showNotification,
  });
  if (supplier) showNotification("Proveedor creado y seleccionado.");
  return supplier && { primarySupplierId: supplier.id, supplierNameSnapshot: supplier.name };
}
