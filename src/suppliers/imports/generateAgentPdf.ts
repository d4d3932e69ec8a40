import { saveBlobFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { firstText, slugifyKeepingCase } from "../../core/rules/text";
import { listProductMediaUrls } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import { buildImportAgentQuote, saveImportAgentQuote } from "./agentQuote";
import type { ImportItem } from "./importRecord";
import { type ImportRecordInput, normalizeImportRecord } from "./normalizeImport";

interface AgentPdfShell {
  /** The store's products, some of which have the photo of an item. */
  inventory: readonly InventoryProduct[];
  showNotification: ShowNotification;
}

/**
 * Saves the agent's PDF of an import as it is being edited, and notes it in the import's history. It tells the person
 * whether that worked.
 */
export async function generateImportAgentPdf(
  given: ImportRecordInput,
  { inventory, showNotification }: AgentPdfShell,
): Promise<void> {
  const importRecord = normalizeImportRecord(given);
  if (!importRecord.items.length) {
    return showNotification("Agrega al menos un producto antes de generar el PDF.", "error");
  }
  try {
    const items = importRecord.items.map((item) => ({ ...item, imageAsset: findPhoto(item, inventory) }));
    const { buildImportAgentPdf } = await import("./agentPdf");
    const blob = await buildImportAgentPdf(buildImportAgentQuote({ ...importRecord, items }));
    const { saved } = await saveBlobFileWithNativePicker({
      filename: buildImportAgentPdfFileName(importRecord),
      blob,
      mimeType: "application/pdf",
      notificationTitle: "PDF de importación guardado",
      notificationBody: "El resumen para el agente se guardó correctamente.",
    });
    if (!saved) throw new Error("import-agent-pdf-not-saved");
    await saveImportAgentQuote(importRecord);
    showNotification("PDF para agente generado.");
  } catch (error) {
    console.error("The agent's PDF failed:", error);
    showNotification("No se pudo generar el PDF para agente.", "error");
  }
}

/** Returns the item's own photo, or else the first photo of the product it is linked to. */
function findPhoto(
  { imageAsset, linkedInventoryProductId }: ImportItem,
  inventory: readonly InventoryProduct[],
): string {
  if (imageAsset || !linkedInventoryProductId) return imageAsset;
  const product = inventory.find(({ id }) => id === linkedInventoryProductId);
  return (product && listProductMediaUrls(product, { preferThumbnail: false })[0]) ?? "";
}

/** Turns the code "IMP-2026-0005" into "imp-2026-0005-agente.pdf". */
export function buildImportAgentPdfFileName({ code, name }: { code?: string; name?: string }): string {
  const title = slugifyKeepingCase(firstText(code, name), 80).toLowerCase();
  return `${title || "importacion"}-agente.pdf`;
}
