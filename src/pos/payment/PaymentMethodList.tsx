/** The methods to choose from in a dialog, one below the other. */
export function PaymentMethodList<Method extends string>(props: {
  methods: readonly Method[];
  onPick: (method: Method) => void;
}) {
  return props.methods.map((method) => (
    <button
      key={method}
      type="button"
      onClick={() => props.onPick(method)}
      className="min-h-11 rounded-control border border-line px-3 text-left font-medium hover:border-ink"
    >
      {method}
    </button>
  ));
}
