/*
 * Renders a button that downloads a product's photos and shows that it is busy until the download
 * has settled. The wording depends on whether the shell is in restaurant mode.
 */
import { Download } from "lucide-react";
import { useState } from "react";
import { listPhotos } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { downloadProductPhotos, type PhotoDownloadShell } from "./photoDownload";

/** Saves the photos of the product that somebody is looking at. Without photos there is no button. */
export function DownloadPhotosButton({ product, shell }: { product: InventoryProduct; shell: PhotoDownloadShell }) {
  const [isDownloading, setIsDownloading] = useState(false);
  // This return must stay below useState, because React needs the same hooks in each render, even
  // when the photos come or go.
  if (listPhotos(product).length === 0) return null;
  const download = async () => {
    setIsDownloading(true);
    // The busy state also ends when the download fails. The rejection itself isn't caught here.
    await downloadProductPhotos(product, shell).finally(() => setIsDownloading(false));
  };
  return (
    <QuorviSecondaryButton icon={Download} loading={isDownloading} onClick={download}>
      {isDownloading
        ? "Descargando fotos..."
        : `Descargar fotos de ${shell.restaurantMode ? "este plato o bebida" : "este producto"}`}
    </QuorviSecondaryButton>
  );
}
