/*
 * Judges, without sending anything, whether a store's texts could be handed to an outside writing
 * assistant. The builder is reduced to its visible pages and the length of their words, the
 * approvals become checks, and the pending checks are counted by severity. The status rests on the
 * provider flag and the pending required checks alone; the size of the content is reported as
 * advice and doesn't change it.
 */
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import { countLetters, describeDesignedSite, readSectionWords } from "./designedSite";

/** The approvals that an external writing assistant would need. So far nobody has given any of them. */
interface PremiumAiApprovals {
  /**
   * The one flag that counts against the store: setting it leaves the blocking check incomplete,
   * while each of the others completes a required one.
   */
  externalProviderEnabled?: boolean;
  explicitConsent?: boolean;
  privacyReviewApproved?: boolean;
  costLimitApproved?: boolean;
}

interface PremiumAiReadinessCheck {
  id: string;
  label: string;
  complete: boolean;
  /**
   * Required checks decide the status. Blocking ones are counted for display, and advisory ones
   * appear in the list without a count of their own.
   */
  severity: "blocking" | "required" | "advisory";
  detail: string;
}

/**
 * Taken from the return value, so a field added to or removed from the report reaches its readers
 * through the type.
 */
export type PremiumAiReadiness = ReturnType<typeof buildPremiumAiReadiness>;

/** Above this length, more than an outline of the pages would be sent. */
const MAX_EDITORIAL_WEIGHT = 12_000;

/**
 * Lists what would have to be settled before a store's texts could go to an external writing assistant. The designer
 * passes no approvals, so nothing leaves the device.
 */
export function buildPremiumAiReadiness(builder: PremiumBuilder, approvals: PremiumAiApprovals = {}) {
  const { externalProviderEnabled = false, explicitConsent = false } = approvals;
  const { privacyReviewApproved = false, costLimitApproved = false } = approvals;
  const visiblePageCount = describeDesignedSite(builder).pages.length;
  const visibleContentWeight = measurePremiumEditorialWeight(builder);
  // The last check passes with at least one visible page and up to 12,000 characters inclusive;
  // 12,001 or an empty site leaves it pending.
  const checks: PremiumAiReadinessCheck[] = [
    {
      id: "external-provider-disabled",
      label: "Proveedor externo deshabilitado por defecto",
      complete: !externalProviderEnabled,
      severity: "blocking",
      detail: "La fase actual no debe enviar datos del builder a servicios externos.",
    },
    {
      id: "explicit-consent-required",
      label: "Consentimiento explicito pendiente",
      complete: explicitConsent,
      severity: "required",
      detail: "Cualquier IA futura debe pedir consentimiento antes de usar contenido de la tienda.",
    },
    {
      id: "privacy-review-required",
      label: "Revision de privacidad dedicada pendiente",
      complete: privacyReviewApproved,
      severity: "required",
      detail: "Debe existir una fase separada para definir datos permitidos, retencion y proveedor.",
    },
    {
      id: "cost-limit-required",
      label: "Limite de costos dedicado pendiente",
      complete: costLimitApproved,
      severity: "required",
      detail: "Antes de activar IA real se necesita presupuesto, rate limit y fallback sin costo.",
    },
    {
      id: "public-only-context",
      label: "Contexto candidato limitado a estructura publica",
      complete: visiblePageCount > 0 && visibleContentWeight <= MAX_EDITORIAL_WEIGHT,
      severity: "advisory",
      detail: `${visiblePageCount} paginas visibles, ${visibleContentWeight} caracteres editoriales estimados.`,
    },
  ];
  // With no approvals given, this yields 3 for "required" and 0 for "blocking".
  const countPending = (severity: PremiumAiReadinessCheck["severity"]) =>
    checks.filter((check) => !check.complete && check.severity === severity).length;
  const status = getStatus(externalProviderEnabled, countPending("required"));
  return {
    mode: "local_privacy_cost_review",
    status,
    label: status === "ready_for_review" ? "Listo para revision de IA futura" : "IA externa bloqueada",
    summary: "El asistente actual sigue siendo local. No envia contenido, tokens ni datos de tienda a terceros.",
    checks,
    blockingCount: countPending("blocking"),
    requiredPendingCount: countPending("required"),
    visiblePageCount,
    visibleContentWeight,
    externalProviderEnabled,
  };
}

type ReadinessStatus = "disabled" | "review_required" | "ready_for_review";

/**
 * The provider comes first on purpose of the result: once it is enabled, even a complete set of
 * approvals can't yield "ready_for_review".
 */
function getStatus(isProviderEnabled: boolean, requiredCount: number): ReadinessStatus {
  if (isProviderEnabled) return "review_required";
  return requiredCount > 0 ? "disabled" : "ready_for_review";
}

/** Counts the letters on the visible pages. A section on two pages counts twice. */
export const measurePremiumEditorialWeight = (builder: PremiumBuilder): number =>
  describeDesignedSite(builder)
    .pages.flatMap(({ shown }) => shown)
    .reduce((sum, section) => sum + countWords(section), 0);

/**
 * Adds up the section's label, its own texts and those of its items and questions. A question of
 * 10 letters with an answer of 20 adds 30.
 */
function countWords(section: PremiumBuilderSection): number {
  const { title, subtitle, text, items, questions } = readSectionWords(section);
  // Flattened into one list so that a section without items or questions simply adds nothing.
  const entries = [
    ...items.flatMap((item) => [item.title, item.text]),
    ...questions.flatMap(({ question, answer }) => [question, answer]),
  ];
  return [section.label, title, subtitle, text, ...entries].reduce<number>(
    (sum, words) => sum + countLetters(words),
    0,
  );
}
