import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { basename, dirname, join } from "node:path";
import type { Plugin } from "vite";

const require = createRequire(import.meta.url);
const locate = (name: string) => dirname(require.resolve(`${name}/package.json`));

/** Browsers take the fastest core that they can run. */
const CORES = ["lstm", "simd-lstm", "relaxedsimd-lstm"].map((kind) => `tesseract-core-${kind}.wasm.js`);

const FOLDER = "ocr/tesseract/v7.0.0";

function listFiles(): string[] {
  return [
    join(locate("tesseract.js"), "dist/worker.min.js"),
    join(locate("@tesseract.js-data/spa"), "4.0.0_best_int/spa.traineddata.gz"),
    ...CORES.map((core) => join(locate("tesseract.js-core"), core)),
  ];
}

/** The site itself serves what reads the text of a photographed invoice: no other site hears of it. */
export function textRecognitionFiles(): Plugin {
  return {
    name: "quorvi:text-recognition-files",
    configureServer({ middlewares }) {
      for (const file of listFiles()) {
        middlewares.use(`/${FOLDER}/${basename(file)}`, (_, response, next) => {
          if (file.endsWith(".js")) response.setHeader("Content-Type", "text/javascript");
          readFile(file).then((source) => response.end(source), next);
        });
      }
    },
    async generateBundle() {
      for (const file of listFiles()) {
        this.emitFile({ type: "asset", fileName: `${FOLDER}/${basename(file)}`, source: await readFile(file) });
      }
    },
  };
}
