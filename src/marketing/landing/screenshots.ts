/** The application's screens, as files of the site. Each keeps its place on the page before it arrives. */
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

/** Every picture also exists in a small version: nobody should pay for pixels that a phone can't show. */
export const SMALL_WIDTH = 540;

export function smallFile(file: string): string {
  return file.replace(/\.\w+$/, "-small.webp");
}

const LOADING = {
  first: ' fetchpriority="high"',
  early: "",
  late: ' loading="lazy" decoding="async"',
};

/** `shownWidth` is how wide the page shows it, in CSS pixels. */
export function screenshot(name: Screenshot, shownWidth: number, loading: keyof typeof LOADING = "late"): string {
  const { file, width, height, text } = SCREENSHOTS[name];
  const folder = "/landing-real-owner";
  const sources = `${folder}/${smallFile(file)} ${SMALL_WIDTH}w, ${folder}/${file} ${width}w`;
  return `<img class="screenshot" srcset="${sources}" sizes="${shownWidth}px" src="${folder}/${file}" width="${width}" height="${height}" alt="${text}" style="--quorvi-screen-ratio:${width} / ${height}"${LOADING[loading]}>`;
}
