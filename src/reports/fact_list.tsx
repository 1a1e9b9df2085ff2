/** A label with its value. */
type Fact = readonly [label: string, value: string];

/** Facts without a value are omitted. */
export const FactList = ({ facts }: { facts: readonly Fact[] }) => (
  <dl className="text-13 leading-[1.45]">
    {facts
      .filter(([, value]) => value)
      .map(([label, value]) => (
        <div key={label} className="flex gap-4 py-8">
          <dt className="w-[4.75rem] shrink-0 text-secondary">{label}</dt>
          <dd className="min-w-0 flex-1 font-bold wrap-anywhere">{value}</dd>
        </div>
      ))}
  </dl>
);
