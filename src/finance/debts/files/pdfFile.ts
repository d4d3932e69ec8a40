const FONTS = ["Helvetica", "Helvetica-Bold"];
const PAGE = { width: 612, height: 792 };

/**
 * Builds a PDF of finished pages, which name its two fonts `F1` and `F2`. Readers find each object by its byte
 * position, which is counted in characters here: everything written must be ASCII.
 */
export function buildPdfFile(pages: readonly string[]): Blob {
  // Objects are numbered in the order in which they are written: the fonts, then each page's content before the page
  // itself.
  const getPageNumber = (position: number) => FONTS.length + 2 * position + 2;
  const pagesNumber = getPageNumber(pages.length) - 1;
  const resources = `<< /Font << ${FONTS.map((_, position) => `/F${position + 1} ${position + 1} 0 R`).join(" ")} >> >>`;
  const objects = [
    ...FONTS.map((name) => `<< /Type /Font /Subtype /Type1 /BaseFont /${name} >>`),
    ...pages.flatMap((content, position) => [
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
      `<< /Type /Page /Parent ${pagesNumber} 0 R /MediaBox [0 0 ${PAGE.width} ${PAGE.height}] /Resources ${resources} /Contents ${getPageNumber(position) - 1} 0 R >>`,
    ]),
    `<< /Type /Pages /Kids [${pages.map((_, position) => `${getPageNumber(position)} 0 R`).join(" ")}] /Count ${pages.length} >>`,
    `<< /Type /Catalog /Pages ${pagesNumber} 0 R >>`,
  ];
  return new Blob([joinObjects(objects)], { type: "application/pdf" });
}

/** The last object is the document's root. */
function joinObjects(objects: readonly string[]): string {
  let file = "%PDF-1.4\n";
  const places = objects.map((object, position) => {
    const place = String(file.length).padStart(10, "0");
    file += `${position + 1} 0 obj\n${object}\nendobj\n`;
    return `${place} 00000 n \n`;
  });
  const size = objects.length + 1;
  const table = `xref\n0 ${size}\n0000000000 65535 f \n${places.join("")}`;
  return `${file}${table}trailer\n<< /Size ${size} /Root ${objects.length} 0 R >>\nstartxref\n${file.length}\n%%EOF`;
}
