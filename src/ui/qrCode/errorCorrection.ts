/**
 * Reed-Solomon codewords, from which a reader restores what a crease or a reflection hides. Codewords are polynomials
 * over the field of 256 elements, highest power first.
 */
const FIELD_POLYNOMIAL = 0b1_0001_1101;

export function computeErrorCodewords(data: readonly number[], count: number): number[] {
  const generator = buildGenerator(count);
  let remainder = generator.map(() => 0);
  for (const codeword of data) {
    const [first = 0, ...rest] = remainder;
    remainder = generator.map((coefficient, index) => (rest[index] ?? 0) ^ multiply(coefficient, codeword ^ first));
  }
  return remainder;
}

/** The product of (x - 2^0) up to (x - 2^(degree - 1)), without its leading 1. */
function buildGenerator(degree: number): number[] {
  let generator = [1];
  let root = 1;
  for (let factor = 0; factor < degree; factor++) {
    const previous = generator;
    generator = [...previous, 0].map((coefficient, index) => coefficient ^ multiply(previous[index - 1] ?? 0, root));
    root = multiply(root, 2);
  }
  return generator.slice(1);
}

function multiply(a: number, b: number): number {
  let product = 0;
  for (let bit = 0x80; bit > 0; bit >>= 1) {
    product <<= 1;
    if (product > 0xff) product ^= FIELD_POLYNOMIAL;
    if (b & bit) product ^= a;
  }
  return product;
}
