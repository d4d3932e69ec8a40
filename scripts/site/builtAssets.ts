import type { Rolldown } from "vite";

/** The addresses of the built files that these source files need before they can run, styles included. */
export function listAssets(bundle: Rolldown.OutputBundle, sources: string[]): string[] {
  const chunks = Object.values(bundle).filter((file) => file.type === "chunk");
  const needed = new Set<string>();
  const add = (fileName: string) => {
    const chunk = chunks.find((candidate) => candidate.fileName === fileName);
    if (!chunk || needed.has(fileName)) return;
    needed.add(fileName);
    for (const style of chunk.viteMetadata?.importedCss ?? []) needed.add(style);
    for (const imported of chunk.imports) add(imported);
  };
  for (const source of sources) {
    const chunk = chunks.find(({ moduleIds }) => moduleIds.some((module) => module.endsWith(`/${source}`)));
    if (!chunk) throw new Error(`${source} is not in the built site.`);
    add(chunk.fileName);
  }
  return [...needed].map((fileName) => `/${fileName}`);
}
