const MARKUP = /<\/?[a-z][^>]*>/i;
const LINE_ENDS = "br, p, div, li";

export function hasMarkup(description: string): boolean {
  return MARKUP.test(description);
}

/** What a description says, line by line. Descriptions are plain text, or HTML where somebody has set it off. */
export function readDescriptionText(description: string): string {
  if (!hasMarkup(description)) return description;
  const { body } = new DOMParser().parseFromString(description, "text/html");
  for (const element of body.querySelectorAll(LINE_ENDS)) element.append("\n");
  for (const lineBreak of body.querySelectorAll("br")) lineBreak.replaceWith("\n");
  return body.textContent.replace(/\n{3,}/g, "\n\n").trim();
}
