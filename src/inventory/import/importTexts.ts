/*
 * Holds the Spanish wording of the catalog import in two parallel sets, one for stores and one for
 * restaurants. The store set defines the shape, and its type obliges the restaurant set to offer
 * the same keys with compatible functions, so a screen can take either one and read it the same
 * way. Texts that depend on counts or names are functions, and both sets build their sentences
 * about photos and duplicates with the helpers further down. Reading confidence and prices are
 * worded alike for both. Nothing here keeps state.
 */
import { formatMoney, getCurrencySettings, getMoneyDecimals } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import type { StatusTone } from "../../ui/controls/statusTones";
import type { CatalogImportReviewItem, ReadingConfidence } from "./importResult";

/** Where the products are read from. */
export type CatalogImportSourceKind = "web" | "pdf" | "photo";

/**
 * Only the two fields that the warning needs, so a caller can pass a whole review item or just
 * these. `markInventoryDuplicates` fills both, with empty strings where there is no duplicate.
 */
type NamedDuplicate = Pick<CatalogImportReviewItem, "duplicateMatchReason" | "duplicateProductName">;

/** The steps of the cloud's work, by the names that the cloud gives them. */
const catalogImportStoreStages = {
  queued: "Preparando analisis seguro...",
  detecting: "Detectando plataforma...",
  discovering: "Descubriendo productos...",
  rendering: "Leyendo tienda dinamica...",
  reading_details: "Leyendo detalles, variables y opcionales...",
  processing_images: "Validando imagenes...",
  preparing_review: "Preparando revision...",
  retrying: "La tienda demoro en responder. Reintentando...",
  completed: "Catalogo listo para revisar.",
};

/**
 * The type is taken from the store's stages, so a step that is added or renamed there doesn't
 * compile until it has a text here too.
 */
const catalogImportRestaurantStages: typeof catalogImportStoreStages = {
  queued: "Preparando análisis seguro...",
  detecting: "Detectando plataforma...",
  discovering: "Descubriendo platos y bebidas...",
  rendering: "Leyendo el menú del restaurante...",
  reading_details: "Leyendo detalles, presentaciones y adiciones...",
  processing_images: "Validando imágenes...",
  preparing_review: "Preparando revisión...",
  retrying: "El sitio demoró en responder. Reintentando...",
  completed: "Menú listo para revisar.",
};

/**
 * Groups thousands the Colombian way whatever the device's language is: 1250000 becomes
 * "1.250.000".
 */
const group = (count: number) => count.toLocaleString("es-CO");
/**
 * Gives the plural ending for Spanish words that end in a vowel. Zero takes the plural as well, as
 * in "0 fotos".
 */
const addS = (count: number) => (count === 1 ? "" : "s");

/** Some of these texts lack their accents, and people know them that way. */
export const catalogImportStoreCopy = {
  webStages: catalogImportStoreStages,
  analyzingFallback: "Analizando catalogo...",
  noClearItems: "No encontramos productos suficientemente claros en esta fuente.",
  repeatedBatchOnly:
    "Este lote solo contenia productos ya detectados en lotes anteriores. Puedes marcarlo como procesado y continuar.",
  // Photos that were left out are mentioned in both branches, but worded differently. With 0 added
  // and 2 left out the text is "El producto ya tenia esas fotos o 2 no pudieron añadirse." The
  // name is used only if something was added, and an empty one gives way to a general phrase.
  mergedPhotos: (added: number, notAdded: number, name = "") =>
    added > 0
      ? describeAddedPhotos(added, notAdded, name || "el producto existente")
      : `El producto ya tenia esas fotos${describeLostPhotos(notAdded)}.`,
  mergePhotosError: "No fue posible combinar las fotos con el producto existente.",
  // Totals of a whole import can run into thousands, so the count is grouped: 12500 reads "12.500
  // productos procesados".
  completedImport: (count: number) => `Importacion analizada por completo: ${group(count)} productos procesados.`,
  invalidSelection: "Revisa nombre y precio de los productos seleccionados.",
  // `place` is shown as it comes. A caller that counts from zero has to add one first.
  preparingItem: (place: number, count: number) => `Preparando producto ${place} de ${count}`,
  // There is no wording of its own for zero, which would read "0 fotos no pudieron copiarse", so
  // this suits counts above zero.
  skippedPhotos: (count: number) =>
    `${count} foto${addS(count)} no pudieron copiarse; revisa los productos antes de guardar.`,
  prepareError: "No fue posible preparar los productos seleccionados.",
  sourceLinkLabel: "Enlace publico del catalogo o categoria",
  sourcePlaceholder: "https://mitienda.com/catalogo",
  batchLabel: "Productos por lote",
  batchHelp:
    "Para catalogos extensos puedes usar la raiz o enlaces de categorias. Quorvi conserva el avance y evita repetir productos entre lotes.",
  selectPdf: "Seleccionar catalogo PDF",
  selectPhoto: "Seleccionar imagen del catálogo",
  analyzeSource: { web: "Analizar lote", photo: "Analizar imagen", pdf: "Analizar catalogo" },
  sourceWait: "Las fuentes complejas pueden tardar un poco. Quorvi esta verificando la relacion entre cada dato.",
  analyzedSource: "Catalogo analizado",
  newItems: (count: number) => `${count} productos nuevos en este lote`,
  repeatedImagesHelp:
    "Pueden ser botones, banners o elementos decorativos. Quitalas una sola vez de todos los productos si no pertenecen al catalogo.",
  repeatedImageCount: (count: number) => `Aparece en ${count} productos`,
  // The return type is written out because TypeScript would otherwise infer the two literal texts
  // as the type, and the restaurant's different texts would then not fit `CatalogImportTexts`.
  includeItemAria: (isSelected: boolean): string => (isSelected ? "Excluir producto" : "Incluir producto"),
  itemIndex: (place: number | string) => `Producto ${place}`,
  variantConflict: "Variable en conflicto",
  photoAriaFallback: "producto",
  photosCopyHelp: "Las fotos se copiaran a Quorvi al preparar el producto; no quedaran enlazadas a la pagina original.",
  missingCategory: "Se escogera en el formulario de Inventario",
  variantsTitle: "Variables detectadas",
  addonsTitle: "Opcionales detectados",
  duplicateModalTitle: "Producto coincidente",
  // The default makes the name optional in `CatalogImportTexts` too, and `||` also replaces an
  // empty name.
  duplicateFound: (name = "") => `Quorvi encontró “${name || "un producto existente"}”.`,
  duplicateExplanation:
    "Puedes crear otro producto o combinar únicamente las fotos detectadas con el producto existente. Ningún precio, stock, descripción ni configuración será reemplazado.",
  createSeparate: "Crear como producto aparte",
  previewAlt: "Foto detectada del producto",
  duplicateWarningTitle: "Coincidencia con Inventario",
  // An item without a stored reason is introduced as "Producto similar", and an item without a
  // product name shows the reason alone.
  duplicateWarningDetail: (item: NamedDuplicate) =>
    `${nameDuplicate(item, "Producto similar")}. Quorvi lo dejo sin seleccionar para evitar un duplicado accidental; puedes seleccionarlo si realmente deseas importarlo.`,
  incompleteWarningDetail: "La fuente no lo muestra, y Quorvi lo dejó sin seleccionar. Créalo desde Inventario.",
  // Takes the prices as one finished text. The caller formats and joins them, and shouldn't call
  // this with an empty text, which would leave a gap before the full stop.
  priceWarningDetail: (prices: string) =>
    `Se encontraron ${prices}. Confirma el precio correcto en el formulario de Inventario.`,
  categoryWarningDetail: (categories: string) =>
    `Se encontraron: ${categories}. Escoge la categoria correcta en el formulario de Inventario.`,
  variantsWarningTitle: "Variables con datos contradictorios",
  // The list opens the sentence, so it has to be ready to stand there, already joined and without
  // a full stop of its own.
  variantsWarningDetail: (variants: string) =>
    `${variants}. Revisa sus nombres y precios en el formulario de Inventario.`,
  addonsWarningTitle: "Opcionales sin precio confirmado",
  addonsWarningDetail: (addons: string) => `${addons}. Asigna su valor en el formulario de Inventario.`,
  reviewWarningDetail:
    "La fuente no permitio verificar todos los datos con alta confianza. Continua al formulario normal para completar el producto.",
};

/**
 * Plain texts widen to `string` here, so another set may word them freely, while the keys and the
 * functions' parameters stay fixed.
 */
export type CatalogImportTexts = typeof catalogImportStoreCopy;

/**
 * The annotation also gives the functions below their parameter types, which is why they declare
 * none. A new text in the store's set has to be added here before the code compiles.
 */
export const catalogImportRestaurantCopy: CatalogImportTexts = {
  webStages: catalogImportRestaurantStages,
  analyzingFallback: "Analizando menú...",
  noClearItems: "No encontramos platos o bebidas suficientemente claros en esta fuente.",
  repeatedBatchOnly:
    "Este lote solo contenía platos o bebidas detectados en lotes anteriores. Puedes marcarlo como procesado y continuar.",
  // `name` has no default here and may be undefined. `||` covers that as well as an empty name.
  mergedPhotos: (added, notAdded, name) =>
    added > 0
      ? describeAddedPhotos(added, notAdded, name || "el plato o bebida existente")
      : `El plato o bebida ya tenía esas fotos${describeLostPhotos(notAdded)}.`,
  mergePhotosError: "No fue posible combinar las fotos con el plato o bebida existente.",
  completedImport: (count) => `Menú analizado por completo: ${group(count)} platos o bebidas procesados.`,
  invalidSelection: "Revisa el nombre y precio de los platos o bebidas seleccionados.",
  preparingItem: (place, count) => `Preparando plato o bebida ${place} de ${count}`,
  skippedPhotos: (count) =>
    `${count} foto${addS(count)} no pudieron copiarse; revisa los platos o bebidas antes de guardar.`,
  prepareError: "No fue posible preparar los platos o bebidas seleccionados.",
  sourceLinkLabel: "Enlace público del menú o una categoría",
  sourcePlaceholder: "https://mirestaurante.com/menu",
  batchLabel: "Platos o bebidas por lote",
  batchHelp:
    "Para menús extensos puedes usar el enlace principal o enlaces de categorías. Quorvi conserva el avance y evita repetir platos o bebidas entre lotes.",
  selectPdf: "Seleccionar menú en PDF",
  selectPhoto: "Seleccionar imagen del menú",
  analyzeSource: { web: "Analizar lote", photo: "Analizar imagen", pdf: "Analizar menú" },
  sourceWait:
    "Las fuentes complejas pueden tardar un poco. Quorvi está relacionando cada nombre, precio, presentación y adición.",
  analyzedSource: "Menú analizado",
  // Noun and adjective change together, so the whole phrase is chosen instead of adding an ending:
  // 1 gives "1 plato o bebida nuevo", 3 gives "3 platos o bebidas nuevos".
  newItems: (count) => `${count} ${count === 1 ? "plato o bebida nuevo" : "platos o bebidas nuevos"} en este lote`,
  repeatedImagesHelp:
    "Pueden ser botones, banners o elementos decorativos. Quítalas una sola vez de todos los platos y bebidas si no pertenecen al menú.",
  repeatedImageCount: (count) => `Aparece en ${count} ${count === 1 ? "plato o bebida" : "platos o bebidas"}`,
  // The label names what a press will do, not the present state, so a selected item reads
  // "Excluir".
  includeItemAria: (isSelected) => (isSelected ? "Excluir plato o bebida" : "Incluir plato o bebida"),
  itemIndex: (place) => `Plato o bebida ${place}`,
  variantConflict: "Presentación en conflicto",
  photoAriaFallback: "plato o bebida",
  photosCopyHelp: "Las fotos se copiarán a Quorvi al preparar el plato o bebida y no dependerán de la página original.",
  missingCategory: "Se elegirá en la configuración del menú",
  variantsTitle: "Presentaciones detectadas",
  addonsTitle: "Adiciones detectadas",
  duplicateModalTitle: "Plato o bebida coincidente",
  duplicateFound: (name) => `Quorvi encontró “${name || "un plato o bebida existente"}”.`,
  duplicateExplanation:
    "Puedes crear otro plato o bebida o combinar únicamente las fotos detectadas con el registro existente. Ningún precio, existencia, descripción ni configuración será reemplazado.",
  createSeparate: "Crear como plato o bebida aparte",
  previewAlt: "Foto detectada del plato o bebida",
  duplicateWarningTitle: "Coincidencia en el Menú",
  // Shares `nameDuplicate` with the store's text and differs in the fallback, which is used only
  // if the item carries no reason.
  duplicateWarningDetail: (item) =>
    `${nameDuplicate(item, "Nombre y precio similares")}. Quorvi lo dejó sin seleccionar para evitar un duplicado accidental; puedes incluirlo si realmente deseas importarlo.`,
  incompleteWarningDetail: "La fuente no lo muestra, y Quorvi lo dejó sin seleccionar. Créalo desde el Menú.",
  priceWarningDetail: (prices) => `Se encontraron ${prices}. Confirma el precio correcto en la configuración del menú.`,
  categoryWarningDetail: (categories) =>
    `Se encontraron: ${categories}. Elige la categoría correcta en la configuración del menú.`,
  variantsWarningTitle: "Presentaciones con datos contradictorios",
  variantsWarningDetail: (variants) => `${variants}. Revisa sus nombres y precios en la configuración del menú.`,
  addonsWarningTitle: "Adiciones sin precio confirmado",
  addonsWarningDetail: (addons) => `${addons}. Asigna su precio en la configuración del menú.`,
  reviewWarningDetail:
    "La fuente no permitió verificar todos los datos con alta confianza. Continúa a la configuración normal para completar el plato o bebida.",
};

/**
 * Expects `added` to be above zero, which both callers check first. The name must already be
 * filled in, because nothing replaces an empty one here.
 */
function describeAddedPhotos(added: number, notAdded: number, name: string): string {
  // Brings its own leading space and full stop, so that the first sentence still ends properly
  // when nothing was left out.
  const rest = notAdded > 0 ? ` ${notAdded} no se añadieron.` : "";
  // Noun and participle must agree, hence the ending twice: 3 added and 0 left out for "Pan" gives
  // "3 fotos añadidas a Pan."
  return `${added} foto${addS(added)} añadida${addS(added)} a ${name}.${rest}`;
}

/**
 * Continues a sentence that the caller closes, so it starts with a space and has no full stop. It
 * may stand below the texts that use it, since they call it only after the module has loaded.
 */
const describeLostPhotos = (count: number) => (count > 0 ? ` o ${count} no pudieron añadirse` : "");

/**
 * Joins reason and name, as in "Mismo nombre: Arepa". `||` rather than `??` matters because a
 * missing reason is stored as an empty string. The filter drops an empty name, which would
 * otherwise leave a dangling colon.
 */
const nameDuplicate = ({ duplicateMatchReason, duplicateProductName }: NamedDuplicate, fallback: string) =>
  [duplicateMatchReason || fallback, duplicateProductName].filter(Boolean).join(": ");

/** Describes how well a product could be read. */
export function confidenceLabel(confidence: ReadingConfidence | undefined): { label: string; tone: StatusTone } {
  // Only an explicit "high" earns the success tone.
  if (confidence === "high") return { label: "Lectura clara", tone: "success" };
  // Whatever is neither high nor medium, an undefined confidence included, is shown as doubtful,
  // so a missing rating never looks like a good one.
  return confidence === "medium" ? { label: "Revisar", tone: "warning" } : { label: "Lectura dudosa", tone: "danger" };
}

/** Formats a price in the same way, whatever its currency is. */
export const formatImportPrice = (price: unknown): string =>
  getMoneyDecimals() > 0
    ? formatMoney(toAmount(price), { ...getCurrencySettings(), symbol: "$" })
    : `$ ${group(toAmount(price))}`;
