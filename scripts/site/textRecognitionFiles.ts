import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { Plugin } from "vite";

const require = createRequire(import.meta.url);
const locate = (name: string) => dirname(require.resolve(`${name}/package.json`));

/** Browsers load the fastest variant that they can run. */
const CORES = ["lstm", "simd-lstm", "relaxedsimd-lstm"].map((kind) => `tesseract-core-${kind}.wasm.js`);

const FOLDER = "ocr/tesseract/v7.0.0";

/** Lists the files by their names in the site, each with its licence. */
function listFiles(): [name: string, source: string][] {
  const core = locate("tesseract.js-core");
  const worker = join(locate("tesseract.js"), "dist/worker.min.js");
  return [
    ["worker.min.js", worker],
    ["worker.min.js.LICENSE.txt", `${worker}.LICENSE.txt`],
    ...CORES.map((name): [string, string] => [name, join(core, name)]),
    ["tesseract-core.LICENSE.txt", join(core, "LICENSE")],
    ["spa.traineddata.gz", join(locate("@tesseract.js-data/spa"), "4.0.0_best_int/spa.traineddata.gz")],
    ["spa.traineddata.LICENSE.txt", "scripts/site/licenses/spa.traineddata.LICENSE.txt"],
  ];
}

/**
 * Serves the text recognition for photographed invoices from the site itself, so that no other site learns about them.
 */
export function textRecognitionFiles(): Plugin {
  return {
    name: "quorvi:text-recognition-files",
    configureServer({ middlewares }) {
      const files = new Map(listFiles());
      middlewares.use(`/${FOLDER}`, ({ url = "" }, response, next) => {
        const file = files.get(url.slice(1));
        if (!file) return next();
        if (url.endsWith(".js")) response.setHeader("Content-Type", "text/javascript");
        readFile(file).then((source) => response.end(source), next);
      });
    },
    async generateBundle() {
      for (const [name, file] of listFiles()) {
        this.emitFile({ type: "asset", fileName: `${FOLDER}/${name}`, source: await readFile(file) });
      }
    },
  };
}
