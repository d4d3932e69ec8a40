import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { InvoiceDraftLine } from "../invoiceReader/draftLine";
import type { InvoiceDraft } from "../invoiceReader/invoiceDraft";
import { getPurchasePlaceKey, type PurchasePlace } from "../purchaseChoices";
import { buildMatchCandidates, type MatchCandidate } from "./matchCandidates";
import {
  compactMatchText,
  compareMisspelt,
  compareNames,
  limitSimilarity,
  type MatchName,
  MatchVocabulary,
  type MatchWord,
  normalizeMatchText,
} from "./matchText";
import type { PackageAnswer } from "./packageUnits";
import type { InvoiceLineMapping, MatchType } from "./scannerPanel";

/** A product that somebody has confirmed for a line of an earlier invoice. */
export interface LearnedProductAssociation extends PurchasePlace, PackageAnswer {
  /** The text of that line. */
  alias: string;
  variantId: string;
  /** The time as an ISO text. */
  lastConfirmedAt: string;
  /** How often it was confirmed. */
  confirmations: number;
}

interface InvoiceLineMatch extends MatchCandidate {
  matchType: "code" | "learned" | "exact" | "approximate";
  /** The confidence from 0 to 1. */
  confidence: number;
  reason: string;
  /** How often somebody has confirmed this match. */
  confirmations?: number;
  /** True when another product is nearly as likely. */
  ambiguous?: boolean;
}

const reasons: Partial<Record<MatchType, string>> = {
  code: "SKU o codigo exacto",
  learned: "Coincidencia aprendida",
  exact: "Nombre exacto",
  approximate: "Posible coincidencia",
};

const matchReasonLabel = (type: MatchType) => reasons[type] ?? "Sin coincidencia";

/** Proposes a product for each line of the invoice. A person still has to confirm it. */
export function matchInvoiceLinesToInventory(
  { lines = [] }: Partial<Pick<InvoiceDraft, "lines">>,
  inventory: readonly InventoryProduct[],
  learned: readonly LearnedProductAssociation[] = [],
): InvoiceLineMapping[] {
  const catalog = new MatchCatalog(inventory, learned);
  return lines.map((line, position) => {
    const match = matchInvoiceLine(line, catalog);
    return {
      lineId: line.id || `line-${position + 1}`,
      productId: match?.productId ?? "",
      variantId: match?.variantId ?? "",
      componentId: match?.componentId ?? "",
      createNewExplicit: false,
      associationConfirmed: false,
      codesConfirmed: false,
      matchType: match?.matchType ?? "unmatched",
      matchConfidence: match?.confidence ?? 0,
      matchReason: match?.reason ?? matchReasonLabel("unmatched"),
      matchAmbiguous: match?.ambiguous ?? false,
      learnedConfirmations: match?.confirmations ?? 0,
      unitsPerPackage: "1",
      wasPackage: false,
    };
  });
}

/**
 * Finds the product of a line. It tries the most reliable way first: the barcode, then what people have confirmed, then
 * the same name. An SKU is the supplier's own number, and another supplier can use it for something else. So it needs a
 * name that agrees, or comes last.
 */
function matchInvoiceLine(
  line: Pick<InvoiceDraftLine, "sku" | "barcode" | "description">,
  catalog: MatchCatalog,
): InvoiceLineMatch | undefined {
  const packed = catalog.findPackage(line);
  if (packed) return { ...packed.candidate, ...describeMatch("code", 1) };
  const numbered = [line.sku, line.barcode].flatMap((code) => catalog.findByCode(code));
  const description = catalog.prepare(line.description);
  const named = catalog.findConfirmed(description) ?? catalog.findByName(description);
  const agreeing = numbered.filter((prepared) =>
    named ? prepared.candidate.productId === named.productId : !description.text || sharesWord(description, prepared),
  );
  // The number can name the size of a product that has one name for all of them.
  const isNamed = agreeing.some(({ candidate: { variantId } }) => variantId === named?.variantId);
  if (agreeing[0] && !isNamed) return { ...agreeing[0].candidate, ...describeMatch("code", 1) };
  return named ?? catalog.findSimilar(description) ?? takeNumber(numbered[0]);
}

/** No supplier's own number is as long. Many invoices print the packages' codes where others have such numbers. */
const PACKAGE_CODE = /^\d{12,14}$/;

/** Words that are shorter are mostly units of measure. */
const SHORTEST_TELLING_WORD = 3;

function sharesWord(description: MatchName, { names }: PreparedCandidate): boolean {
  const telling = description.words.filter(({ text, isNumber }) => !isNumber && text.length >= SHORTEST_TELLING_WORD);
  return names.some(({ words }) => telling.some((word) => words.includes(word)));
}

/** Proposes a product of which nothing but the supplier's number agrees. */
const takeNumber = (prepared: PreparedCandidate | undefined): InvoiceLineMatch | undefined =>
  prepared && { ...prepared.candidate, ...describeMatch("approximate", 0) };

function describeMatch<Type extends InvoiceLineMatch["matchType"]>(matchType: Type, confidence: number) {
  return { matchType, confidence, reason: matchReasonLabel(matchType) };
}

const LEAST_SCORE = 0.48;
const CLEAR_LEAD = 0.08;
const NAMED_VARIANT_BONUS = 0.06;

interface PreparedCandidate {
  candidate: MatchCandidate;
  names: MatchName[];
  /** The words of the variant's own name. */
  variantWords: readonly MatchWord[];
}

interface ScoredCandidate {
  candidate: MatchCandidate;
  score: number;
}

/**
 * The store's products, prepared for a whole invoice. A hundred lines and twenty thousand products are two million
 * pairs, which would freeze a phone. So each line is compared only with names that share a word with it.
 */
class MatchCatalog {
  private readonly vocabulary = new MatchVocabulary();
  private readonly candidates: PreparedCandidate[] = [];
  private readonly byCode = new Map<string, PreparedCandidate[]>();
  /** The position of the first candidate with a name. */
  private readonly byName = new Map<string, number>();
  /** The positions of the candidates whose names contain a word. */
  private readonly byWord = new Map<MatchWord, number[]>();
  private readonly spellings = new Map<MatchWord, MatchWord[]>();
  private readonly learned: Map<string, (LearnedProductAssociation & { candidate: MatchCandidate })[]>;

  constructor(inventory: readonly InventoryProduct[], learned: readonly LearnedProductAssociation[] = []) {
    for (const candidate of buildMatchCandidates(inventory)) this.add(candidate);
    this.learned = this.groupLearned(learned);
  }

  private add(candidate: MatchCandidate): void {
    const position = this.candidates.length;
    const names = candidate.names.map((name) => this.prepare(name));
    const variantWords = candidate.variantName ? this.prepare(candidate.variantName).words : [];
    const prepared = { candidate, names, variantWords };
    this.candidates.push(prepared);
    for (const code of new Set(candidate.codes)) {
      const others = this.byCode.get(code);
      if (others) others.push(prepared);
      else this.byCode.set(code, [prepared]);
    }
    for (const { text, words } of names) {
      if (text) keepFirst(this.byName, text, position);
      for (const word of words) this.notePlace(word, position);
    }
  }

  /** Notes the position once, even if several names of the candidate contain the word. */
  private notePlace(word: MatchWord, position: number): void {
    const positions = this.byWord.get(word);
    if (!positions) this.byWord.set(word, [position]);
    else if (positions.at(-1) !== position) positions.push(position);
  }

  prepare(text: unknown): MatchName {
    return this.vocabulary.prepare(text);
  }

  /** Lists the candidates with a code, in the inventory's order. */
  findByCode(code: string): readonly PreparedCandidate[] {
    return this.byCode.get(compactMatchText(code)) ?? [];
  }

  /** Finds the product by the code on its package. A short one may be a supplier's number that equals a product's SKU. */
  findPackage({ barcode, sku }: Pick<InvoiceDraftLine, "sku" | "barcode">): PreparedCandidate | undefined {
    const written = compactMatchText(barcode);
    const long = [barcode, sku].filter((code) => PACKAGE_CODE.test(compactMatchText(code)));
    return (
      long.flatMap((code) => this.findByCode(code))[0] ??
      this.findByCode(barcode).find(({ candidate }) => candidate.barcodes.includes(written))
    );
  }

  findByName({ text }: MatchName): InvoiceLineMatch | undefined {
    const exact = this.candidates[this.byName.get(text) ?? -1]?.candidate;
    return exact && { ...exact, ...describeMatch("exact", 0.98) };
  }

  /** Returns the latest confirmation. When two different ones are equally recent, neither is used. */
  findConfirmed({ text }: MatchName): InvoiceLineMatch | undefined {
    const [first, second] = (text && this.learned.get(text)) || [];
    if (!first || (second && compareLearned(first, second) === 0)) return undefined;
    const confirmations = Math.max(1, first.confirmations);
    return { ...first.candidate, ...describeMatch("learned", 0.99), confirmations };
  }

  findSimilar(description: MatchName): InvoiceLineMatch | undefined {
    const [first, second] = this.findAlike(description);
    if (!first) return undefined;
    const ambiguous = second !== undefined && first.score - second.score < CLEAR_LEAD;
    return { ...first.candidate, ...describeMatch("approximate", first.score), ambiguous };
  }

  /** Lists similar products, the best first. Equally good ones are in the inventory's order. */
  private findAlike(description: MatchName): ScoredCandidate[] {
    // The largest number of words that each candidate can share with the line.
    const shared = new Uint8Array(this.candidates.length);
    for (const word of description.words) {
      for (const spelling of this.listSpellings(word)) {
        for (const position of this.byWord.get(spelling) ?? []) shared[position] = (shared[position] ?? 0) + 1;
      }
    }
    const alike: ScoredCandidate[] = [];
    for (let position = 0; position < shared.length; position++) {
      const most = shared[position];
      const prepared = most ? this.candidates[position] : undefined;
      if (!most || !prepared) continue;
      const score = scoreCandidate(description, prepared, most);
      if (score >= LEAST_SCORE) alike.push({ candidate: prepared.candidate, score });
    }
    return alike.sort((a, b) => b.score - a.score);
  }

  /**
   * Lists the words in names that equal this word, or differ from it only by a typing error. The result is kept, since
   * lines repeat their words.
   */
  private listSpellings(word: MatchWord): MatchWord[] {
    const known = this.spellings.get(word);
    if (known) return known;
    const spellings = [...this.byWord.keys()].filter((other) => other === word || compareMisspelt(other, word) > 0);
    this.spellings.set(word, spellings);
    return spellings;
  }

  private groupLearned(learned: readonly LearnedProductAssociation[]): typeof this.learned {
    const places = new Map(this.candidates.map(({ candidate }) => [getPurchasePlaceKey(candidate), candidate]));
    const groups: typeof this.learned = new Map();
    for (const association of learned) {
      const candidate = places.get(getPurchasePlaceKey(association));
      if (!candidate) continue;
      const alias = normalizeMatchText(association.alias);
      groups.set(alias, [...(groups.get(alias) ?? []), { ...association, candidate }]);
    }
    for (const group of groups.values()) group.sort(compareLearned);
    return groups;
  }
}

/**
 * Rates a candidate by the name that is most similar to the line. `shared` is the largest number of words that they can
 * have in common.
 */
function scoreCandidate(description: MatchName, { names, variantWords }: PreparedCandidate, shared: number): number {
  const isNamed = variantWords.some((word) => description.words.includes(word));
  const bonus = isNamed ? NAMED_VARIANT_BONUS : 0;
  let best = 0;
  for (const name of names) {
    const isPromising = limitSimilarity(description, name, shared) + bonus >= LEAST_SCORE;
    if (isPromising) best = Math.max(best, compareNames(description, name));
  }
  return Math.min(1, best + bonus);
}

function keepFirst(positions: Map<string, number>, key: string, position: number): void {
  if (!positions.has(key)) positions.set(key, position);
}

type Confirmation = Pick<LearnedProductAssociation, "lastConfirmedAt" | "confirmations">;

function compareLearned(a: Confirmation, b: Confirmation): number {
  const [timeOfA, timeOfB] = [toText(a.lastConfirmedAt), toText(b.lastConfirmedAt)];
  if (timeOfA !== timeOfB) return timeOfA < timeOfB ? 1 : -1;
  return b.confirmations - a.confirmations;
}
