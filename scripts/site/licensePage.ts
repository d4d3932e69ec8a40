import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { Plugin, ResolvedConfig, Rolldown } from "vite";
import { importSource } from "./importSource.ts";

/** The build lists the bundled packages in this file, which is replaced by the page. */
const PACKAGE_LIST = "package-licenses.json";
const PAGE = "licencias.html";

interface License {
  name: string;
  /** For example "MIT". */
  identifier?: string;
  /** Missing for packages that only name their licence. */
  text?: string;
}

const require = createRequire(import.meta.url);
const readPackageFile = (name: string, file: string) =>
  readFileSync(join(dirname(require.resolve(`${name}/package.json`)), file), "utf8").trim();

/** Licences that the build doesn't find, since these programs are part of style sheets or of other packages. */
const listHiddenLicenses = (): License[] => [
  { name: "tailwindcss", identifier: "MIT", text: readPackageFile("tailwindcss", "LICENSE") },
  { name: "zxing-cpp", identifier: "Apache-2.0" },
  { name: "OpenJPEG", identifier: "BSD-2-Clause", text: readPackageFile("pdfjs-dist", "wasm/LICENSE_OPENJPEG") },
  { name: "PDFium JBIG2", identifier: "BSD-3-Clause", text: readPackageFile("pdfjs-dist", "wasm/LICENSE_JBIG2") },
];

/**
 * Writes a page with the licences of everything that the site contains, which nearly all of them require. It is a page
 * and not a text file, so that it is readable on a phone.
 */
export function licensePage(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:license-page",
    apply: "build",
    config: () => ({ build: { license: { fileName: PACKAGE_LIST } } }),
    configResolved(resolved) {
      config = resolved;
    },
    generateBundle: {
      // Runs last, when the list of packages has been written.
      order: "post",
      async handler(_, bundle) {
        const list = bundle[PACKAGE_LIST];
        if (list?.type !== "asset") throw new Error("The build names no packages for the page of licences.");
        delete bundle[PACKAGE_LIST];
        const { escapeHtml } = await importSource<{ escapeHtml(text: string): string }>(
          "src/core/rules/escapeHtml.ts",
          config,
        );
        const packages: License[] = JSON.parse(String(list.source));
        const licenses = [...packages, ...listHiddenLicenses(), ...readCopiedLicenses(bundle)];
        this.emitFile({ type: "asset", fileName: PAGE, source: writePage(groupByText(licenses), escapeHtml) });
      },
    },
  };
}

/** Reads the terms of files that are copied into the site. Each has a text with them beside it. */
function readCopiedLicenses(bundle: Rolldown.OutputBundle): License[] {
  return Object.values(bundle).flatMap((file) => {
    const [, name] = /([^/]+)\.LICENSE\.txt$/.exec(file.fileName) ?? [];
    return name && file.type === "asset" ? [{ name, text: Buffer.from(file.source).toString("utf8").trim() }] : [];
  });
}

function groupByText(licenses: License[]): Map<string, License[]> {
  // Texts that are the same for everybody, since they contain no names.
  const commonTexts: Record<string, string> = { "Apache-2.0": readPackageFile("pdfjs-dist", "LICENSE") };
  const groups = new Map<string, License[]>();
  for (const license of licenses) {
    const text = license.text ?? commonTexts[license.identifier ?? ""];
    if (!text) throw new Error(`${license.name} brings no licence text: add it to scripts/site/licensePage.ts.`);
    groups.set(text, [...(groups.get(text) ?? []), license]);
  }
  return groups;
}

function writePage(groups: Map<string, License[]>, escapeHtml: (text: string) => string): string {
  const entries = [...groups].map(([text, licenses]) => {
    const names = [...new Set(licenses.map(({ name }) => name))].join(", ");
    const [{ identifier = "" } = {}] = licenses;
    return `<details><summary>${escapeHtml(names)} <small>${escapeHtml(identifier)}</small></summary><pre>${escapeHtml(text)}</pre></details>`;
  });
  return `<!doctype html>
<html lang="es-CO">
  <head>
    <meta charset="UTF-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1.0" />
    <meta name="robots" content="noindex" />
    <link rel="icon" type="image/png" href="/pwa-icon-192-v10.png" />
    <title>Licencias | Quorvi</title>
    <style>
      body { max-width: 720px; margin: 0 auto; padding: 16px 20px 80px; background: #07090d; color: #f4f6f8; font: 16px / 1.6 system-ui, sans-serif; color-scheme: dark; }
      a { display: inline-block; padding: 10px 0; color: #2dd4bf; }
      details { border-top: 1px solid #232b37; }
      summary { padding: 12px 0; cursor: pointer; overflow-wrap: anywhere; }
      small { color: #a3adba; }
      pre { margin: 0 0 20px; color: #c6ced9; font: 14px / 1.5 system-ui, sans-serif; white-space: pre-wrap; overflow-wrap: anywhere; }
    </style>
  </head>
  <body>
    <a href="/privacidad">Volver a la política de privacidad</a>
    <h1>Licencias</h1>
    <p>Quorvi usa estos programas de otros autores. Cada uno conserva su licencia, en su idioma original.</p>
    ${entries.join("\n    ")}
  </body>
</html>
`;
}
