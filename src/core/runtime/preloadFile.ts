/** The browser loads the file now, and has it when the page comes to need it. Settles when it is there, or can't be had. */
export function preloadFile(address: string, kind: "script" | "style" | "image" | "fetch"): Promise<void> {
  const link = document.createElement("link");
  link.rel = kind === "script" ? "modulepreload" : "preload";
  link.as = kind;
  // The page's own files are asked for as modules are.
  if (kind !== "image") link.crossOrigin = "";
  link.href = address;
  document.head.append(link);
  return new Promise((resolve) => {
    link.onload = () => resolve();
    link.onerror = () => resolve();
  });
}
