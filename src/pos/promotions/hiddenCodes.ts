import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { normalizePromotionCampaign, type PromotionCampaign } from "./promotionCampaigns";

/*
 * Anybody can read a published catalog. So each discount code stands there as a slow digest, and a buyer's page digests
 * what they type in the same way, also without a network. A digest has the form of a code, since pages of all versions
 * refuse a catalog with any other text in its place.
 */

/** Distinguishes digests from the codes in catalogs that an earlier version has published. */
const MARK = "PBKDF2";
const DIGEST_BYTES = 18;
const DIGEST = new RegExp(`^${MARK}[A-Z\\d]{${DIGEST_BYTES}}$`);
/** About 200 ms on a cheap phone. It has to stay the same for all versions, because they read each other's catalogs. */
const ITERATIONS = 200_000;

export const isHiddenCode = (code: string): boolean => DIGEST.test(code);

const digests = new Map<string, Promise<string>>();

/** Remembers the digests, because each change in the shop compares its catalog with the published one. */
function digestCode({ id, code }: Pick<PromotionCampaign, "id" | "code">): Promise<string> {
  const name = `${id} ${code}`;
  const digest = digests.get(name) ?? deriveDigest(id, code);
  digests.set(name, digest);
  return digest;
}

async function deriveDigest(campaignId: string, code: string): Promise<string> {
  const [salt, password] = [campaignId, code].map((text) => new TextEncoder().encode(text));
  const key = await crypto.subtle.importKey("raw", password as BufferSource, "PBKDF2", false, ["deriveBits"]);
  const way = { name: "PBKDF2", hash: "SHA-256", salt: salt as BufferSource, iterations: ITERATIONS };
  const bytes = new Uint8Array(await crypto.subtle.deriveBits(way, key, DIGEST_BYTES * 8));
  return MARK + Array.from(bytes, (byte) => (byte % 36).toString(36).toUpperCase()).join("");
}

/** Hides the codes of a store's record, or of a catalog that is published again. Both may keep them in `settings`. */
export async function hidePromotionCodes<Holder extends object>(holder: Holder): Promise<Holder> {
  const { promotionCampaigns, settings } = toFields(holder);
  const hidden: Fields = {};
  if (promotionCampaigns) hidden.promotionCampaigns = await Promise.all(asArray(promotionCampaigns).map(hideCode));
  if (isRecord(settings)) hidden.settings = await hidePromotionCodes(settings);
  return { ...holder, ...hidden };
}

async function hideCode(stored: unknown, index: number): Promise<unknown> {
  if (!isRecord(stored)) return stored;
  const { id, code } = normalizePromotionCampaign(stored, index);
  return code && !isHiddenCode(code) ? { ...stored, code: await digestCode({ id, code }) } : stored;
}

/**
 * Returns the campaigns with a typed code on the one that hides it, where the evaluation finds it. The code is in the
 * form of `normalizePromotionCode`.
 */
export function openHiddenCode(campaigns: readonly PromotionCampaign[], code: string): Promise<PromotionCampaign[]> {
  const open = async (campaign: PromotionCampaign) =>
    isHiddenCode(campaign.code) && campaign.code === (await digestCode({ id: campaign.id, code }))
      ? { ...campaign, code }
      : campaign;
  return Promise.all(campaigns.map(open));
}
