/*
 * Checks the path of a store through the platform's review: whether it may be public, what a
 * decision does to its configuration, and what is logged about it. The tests share a pilot store
 * that meets every requirement, and each case changes a copy of it, so a failure points to the one
 * thing that differs. The pilot list comes from a stubbed variable, which must be set before the
 * modules under test are loaded.
 */
import { expect, test, vi } from "vitest";

/** The variable is only read when the module is loaded. */
vi.stubEnv("VITE_PREMIUM_STORE_PILOT_SLUGS", "la-esquina");
/**
 * Static imports would run before the stub above, and the pilot list would be read without
 * "la-esquina". That's why these modules are awaited here.
 */
const { normalizePremiumStoreConfig } = await import("../storeConfig");
const { applyPremiumStoreReviewDecision } = await import("./decisions");
const { buildPremiumStoreChecklist, getPremiumStoreReadiness } = await import("./readiness");
const { buildPremiumStoreReviewEvent } = await import("./reviewEvent");

const NOW = "2026-03-05T12:00:00.000Z";
/**
 * Ordering settings are left out, so the first case below also relies on their defaults to satisfy
 * the customer form point.
 */
const opened = {
  enabled: true,
  published: true,
  noindex: false,
  slug: "la-esquina",
  brand: { description: "Mercado del barrio" },
  seo: { title: "La Esquina", description: "Mercado del barrio, a domicilio." },
};
const pilot = { id: "tienda.1", name: "La Esquina", whatsapp: "3001234567", premiumStoreConfig: opened };
/**
 * Both the name and the slug have to change, since a single matching name is enough to make a
 * store a pilot.
 */
const other = { ...pilot, name: "Otra", premiumStoreConfig: { ...opened, slug: "otra" } };

// The list of reasons is compared in full, so an additional reason fails a case as well. The
// finished store has no product count, which readiness accepts, whereas a count of 0 makes the
// configuration incomplete.
test.each([
  ["a finished one", pilot, []],
  ["one that nobody chose", other, ["pilot_only"]],
  ["one that its owner closed", { ...pilot, premiumStoreConfig: { ...opened, published: false } }, ["not_published"]],
  ["one without a number to call", { ...pilot, whatsapp: " " }, ["incomplete_config"]],
  ["one without visible products", { ...pilot, productCount: 0 }, ["incomplete_config"]],
  [
    "one that shows posts it doesn't have",
    { ...pilot, premiumStoreConfig: { ...opened, social: { showTikTok: true } } },
    ["incomplete_config"],
  ],
])("%s may be public, or is told why not", (_, store, reasons) => {
  expect(getPremiumStoreReadiness(store)).toMatchObject({ ok: reasons.length === 0, reasons });
});

test("products that nobody counted hold nothing up", () => {
  expect(buildPremiumStoreChecklist(pilot)).toMatchObject({ complete: true, unknown: ["visible_products"] });
  expect(buildPremiumStoreChecklist(pilot, { skipProductCount: true }).unknown).toEqual([]);
  // Zero is a count, unlike an absent value, so here the point is missing rather than unknown.
  expect(buildPremiumStoreChecklist(pilot, { visibleProductsCount: 0 }).missing).toEqual(["visible_products"]);
});

const closed = { ...pilot, premiumStoreConfig: { ...opened, published: false } };

// The first case shows that spaces around the confirmation are ignored, and that approval alone
// doesn't open a closed store. The third asks for publication too, but the store is no pilot, so
// it stays closed and the event is "approved" instead of "published". The last three start from an
// open store, which the decision closes.
test.each([
  [closed, { decision: "approve", confirmation: "APROBAR TIENDA " }, "approved", false, "premium_store_approved"],
  [
    closed,
    { decision: "approve", confirmation: "APROBAR TIENDA", publish: true },
    "approved",
    true,
    "premium_store_published",
  ],
  [
    { ...other, premiumStoreConfig: { ...other.premiumStoreConfig, published: false } },
    { decision: "approve", confirmation: "APROBAR TIENDA", publish: true },
    "approved",
    false,
    "premium_store_approved",
  ],
  [
    pilot,
    { decision: "reject", confirmation: "RECHAZAR TIENDA", reason: "Fotos ajenas" },
    "rejected",
    false,
    "premium_store_rejected",
  ],
  [
    pilot,
    { decision: "changes_requested", confirmation: "SOLICITAR CAMBIOS", reason: "Falta el horario" },
    "changes_requested",
    false,
    "premium_store_changes_requested",
  ],
  [pilot, { decision: "manual_review" }, "manual_review", false, "premium_store_manual_review"],
])("a decision changes where a store stands (%#)", (store, request, status, published, eventType) => {
  const result = applyPremiumStoreReviewDecision(store, { ...request, reviewer: "ana@quorvi.co", now: NOW });
  expect(result).toMatchObject({ ok: true, eventType });
  expect(result.patch).toMatchObject({
    enabled: true,
    status,
    approvalStatus: status,
    approved: status === "approved",
    published,
    noindex: !published,
    audit: { updatedAt: NOW },
    premiumStoreApproval: { status, decision: status, reviewedAt: NOW, reviewedBy: "ana@quorvi.co" },
  });
});

test("a decision says why, and keeps the design, also the one that buyers see meanwhile", () => {
  const config = normalizePremiumStoreConfig({ ...opened, builder: {} }, pilot);
  const publishedDesign = JSON.stringify({ builder: null });
  const store = { ...pilot, premiumStoreConfig: { ...config, publishedDesign } };
  // No requested changes are given, so the reason has to take their place.
  const request = { decision: "changes_requested", confirmation: "SOLICITAR CAMBIOS", reason: "Falta el horario" };
  const { patch } = applyPremiumStoreReviewDecision(store, request);
  expect(patch?.premiumStoreApproval.requestedChanges).toBe("Falta el horario");
  // `toBe` demands the very same object, so a design that was normalized again into an equal copy
  // would fail.
  expect(patch?.builder).toBe(config.builder);
  expect(patch?.publishedDesign).toBe(publishedDesign);
});

// The second case lacks both a valid confirmation and a reason. It expects the confirmation to be
// named, since that is checked first.
test.each([
  [{ decision: "approve", confirmation: "aprobar tienda" }, "missing_confirmation"],
  [{ decision: "reject", confirmation: "no", reason: "" }, "missing_confirmation"],
  [{ decision: "reject", confirmation: "RECHAZAR TIENDA", reason: " " }, "missing_reason"],
  [{ decision: "changes_requested", confirmation: "SOLICITAR CAMBIOS" }, "missing_changes"],
  [{ decision: "delete" }, "unknown_decision"],
])("%o is refused", (request, reasonCode) => {
  const refusal = { ok: false, reasonCode, eventType: null, patch: null };
  expect(applyPremiumStoreReviewDecision(pilot, request)).toEqual(refusal);
});

// "deleted" is no known event, so it is logged as a manual review, and the dot in "tienda.1"
// becomes an underscore in the id. Without a given next status, the configuration's own approval
// status is logged. The comma after "abc-1" survives because a secret's value ends at a comma or
// space.
test("the log names the decision, and none of the secrets that somebody pasted", () => {
  const reason = "Mandó access_token = abc-1, client-secret:xyz y APP_USR-12.ab en el chat";
  const event = buildPremiumStoreReviewEvent({ store: pilot, eventType: "deleted", reason, createdAt: NOW });
  expect(event).toMatchObject({
    id: `premium_tienda_1_premium_store_manual_review_${Date.parse(NOW)}`,
    reason: "Mandó access_token=[redacted], client_secret=[redacted] y [redacted] en el chat",
    metadata: { slug: "la-esquina", nextStatus: "draft" },
  });
});
