/** The values that are filled into the home page's template. */
interface LandingPageModel {
  year: number;
}

const YEAR = "{{QUORVI_YEAR}}";

export function renderLandingMarkup(template: string, { year }: LandingPageModel): string {
  if (!template.includes(YEAR)) throw new Error("Landing template unavailable");
  // Replaces the first mark only. The function keeps patterns such as `$&` in the value from being
  // interpreted.
  return template.replace(YEAR, () => escapeLandingText(year));
}

const ENTITIES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };

export function escapeLandingText(value: unknown): string {
  // A single pass, so the `&` of a new entity isn't escaped again.
  return String(value ?? "").replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character);
}
