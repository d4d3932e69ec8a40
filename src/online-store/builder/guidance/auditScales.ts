/** Turns the checks of an online store into a grade. Each audit has a scale of its own. */
type PremiumAuditStatus = "excellent" | "ready" | "needs_work" | "risk";

interface Grade<Status extends string> {
  /** The lowest score with this grade. */
  from: number;
  status: Status;
  text: string;
}

function gradeBy<Status extends string>(grades: readonly [...Grade<Status>[], Grade<Status>]) {
  const lowest = grades[grades.length - 1] as Grade<Status>;
  return (score: number): Grade<Status> => grades.find(({ from }) => score >= from) ?? lowest;
}

export const gradePremiumQuality = gradeBy<PremiumAuditStatus>([
  { from: 92, status: "excellent", text: "Lista para una tienda premium pulida." },
  { from: 78, status: "ready", text: "Lista con observaciones menores." },
  { from: 60, status: "needs_work", text: "Conviene ajustar antes de publicar." },
  { from: 0, status: "risk", text: "Necesita correcciones antes de publicar." },
]);

export const gradePremiumHealth = gradeBy<PremiumAuditStatus>([
  { from: 92, status: "excellent", text: "Excelente" },
  { from: 78, status: "ready", text: "Salud estable" },
  { from: 62, status: "needs_work", text: "Revisar antes de publicar" },
  { from: 0, status: "risk", text: "Riesgo de publicacion" },
]);

export const gradePremiumSeoAccessibility = gradeBy<PremiumAuditStatus>([
  { from: 92, status: "excellent", text: "SEO y accesibilidad excelentes" },
  { from: 80, status: "ready", text: "SEO y accesibilidad estables" },
  { from: 64, status: "needs_work", text: "Conviene ajustar contenido" },
  { from: 0, status: "risk", text: "Riesgo SEO/accesibilidad" },
]);

export type PremiumMaturityStatus = "excelente" | "solido" | "mejorable" | "riesgo";

export function getPremiumMaturityStatus(score: number): PremiumMaturityStatus {
  if (score >= 90) return "excelente";
  if (score >= 75) return "solido";
  return score >= 55 ? "mejorable" : "riesgo";
}

interface Check {
  complete: boolean;
}

/** Returns the share of completed checks in per cent; 100 when there is nothing to check. */
export const scorePremiumChecks = (checks: readonly Check[]): number => scoreByWeight(checks, () => 1);

/** A check of the store's health, or of its search texts and accessibility. */
export interface PremiumWeightedCheck extends Check {
  id: string;
  label: string;
  category: "seo" | "accessibility" | "performance" | "commerce";
  severity: "high" | "medium";
  /** The finding, in words. */
  value: string;
  recommendation: string;
}

/** Checks of high severity count twice. */
export const scorePremiumWeightedChecks = (checks: readonly PremiumWeightedCheck[]): number =>
  scoreByWeight(checks, ({ severity }) => (severity === "high" ? 2 : 1));

function scoreByWeight<Item extends Check>(checks: readonly Item[], weigh: (check: Item) => number): number {
  const total = checks.reduce((sum, check) => sum + weigh(check), 0);
  const reached = checks.reduce((sum, check) => sum + (check.complete ? weigh(check) : 0), 0);
  return total > 0 ? Math.round((reached / total) * 100) : 100;
}

export const listPendingChecks = <Item extends Check>(checks: readonly Item[]): Item[] =>
  checks.filter(({ complete }) => !complete);

export const countHighRisks = (checks: readonly PremiumWeightedCheck[]): number =>
  listPendingChecks(checks).filter(({ severity }) => severity === "high").length;
