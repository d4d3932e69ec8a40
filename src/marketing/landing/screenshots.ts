/** Screenshots of the application. Their sizes reserve the space on the page before the files have loaded. */
export const SCREENSHOTS = {
  finance: { file: "finanzas-real.jpg", width: 1080, height: 2264, text: "Finanzas reales de Quorvi" },
  sale: { file: "pos-real.jpg", width: 1080, height: 2340, text: "Punto de venta real de Quorvi" },
  inventory: { file: "inventario-real.jpg", width: 1080, height: 2265, text: "Inventario real de Quorvi" },
  menu: { file: "menu-real.jpg", width: 1079, height: 2267, text: "Menú real de Quorvi" },
  orders: { file: "pedidos-real.jpg", width: 1080, height: 2271, text: "Pedidos reales de Quorvi" },
  catalog: { file: "catalogo-real.jpg", width: 1080, height: 2243, text: "Catálogo real de Quorvi" },
  catalogImport: {
    file: "importar-catalogo-real.png",
    width: 591,
    height: 1220,
    text: "Importación de catálogo en Quorvi",
  },
};

export type Screenshot = keyof typeof SCREENSHOTS;

/**
 * The width of the small version that exists of every picture, so that phones don't download pixels that they can't
 * show.
 */
export const SMALL_WIDTH = 540;

export function smallFile(file: string): string {
  return file.replace(/\.\w+$/, "-small.webp");
}

const LOADING = {
  first: ' fetchpriority="high"',
  early: "",
  late: ' loading="lazy" decoding="async"',
};

/** Returns the image element. `shownWidth` is its width on the page in CSS pixels. */
export function screenshot(name: Screenshot, shownWidth: number, loading: keyof typeof LOADING = "late"): string {
  const { file, width, height, text } = SCREENSHOTS[name];
  const folder = "/landing-real-owner";
  const sources = `${folder}/${smallFile(file)} ${SMALL_WIDTH}w, ${folder}/${file} ${width}w`;
  return `<img class="screenshot" srcset="${sources}" sizes="${shownWidth}px" src="${folder}/${file}" width="${width}" height="${height}" alt="${text}" style="--quorvi-screen-ratio:${width} / ${height}"${LOADING[loading]}>`;
}
