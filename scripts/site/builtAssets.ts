import type { Rolldown } from "vite";

const listChunks = (bundle: Rolldown.OutputBundle) => Object.values(bundle).filter((file) => file.type === "chunk");
const holds = (source: string) => (chunk: Rolldown.OutputChunk) =>
  chunk.moduleIds.some((module) => module.endsWith(`/${source}`));

/** Lists the addresses of all built files that these source files need before they can run, including styles. */
export function listAssets(bundle: Rolldown.OutputBundle, sources: string[]): string[] {
  const chunks = listChunks(bundle);
  const needed = new Set<string>();
  const add = (fileName: string) => {
    const chunk = chunks.find((candidate) => candidate.fileName === fileName);
    if (!chunk || needed.has(fileName)) return;
    needed.add(fileName);
    for (const style of chunk.viteMetadata?.importedCss ?? []) needed.add(style);
    for (const imported of chunk.imports) add(imported);
  };
  for (const source of sources) {
    // A module that is loaded by itself may be in a file with others, and have a small file of its own that imports it.
    const chunk = chunks.find((file) => file.facadeModuleId?.endsWith(`/${source}`)) ?? chunks.find(holds(source));
    if (!chunk) throw new Error(`${source} is not in the built site.`);
    add(chunk.fileName);
  }
  return [...needed].map((fileName) => `/${fileName}`);
}

/**
 * Lists the address of the built file with this source file, and those of the workers and other assets that it starts.
 */
export function listOwnFiles(bundle: Rolldown.OutputBundle, source: string): string[] {
  const chunk = listChunks(bundle).find(holds(source));
  return chunk ? [chunk.fileName, ...(chunk.viteMetadata?.importedAssets ?? [])].map((fileName) => `/${fileName}`) : [];
}
