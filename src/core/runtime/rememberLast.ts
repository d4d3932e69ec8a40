/** Works it out anew only when one of the inputs is another one. */
export function rememberLast<Inputs extends object, Result>(
  work: (inputs: Inputs) => Result,
): (inputs: Inputs) => Result {
  let last: { inputs: Inputs; result: Result } | undefined;
  return (inputs) => {
    const isKnown = last && (Object.keys(inputs) as (keyof Inputs)[]).every((key) => inputs[key] === last?.inputs[key]);
    if (!last || !isKnown) last = { inputs, result: work(inputs) };
    return last.result;
  };
}
