export function LabelValueRow({ label, value }: { label: string; value: string }) {
  return (
    <div className="flex items-start gap-12">
      <dt className="shrink-0 text-11 leading-[1.65] text-tertiary">{label}</dt>
      <dd className="min-w-0 flex-1 text-right text-12 font-extrabold wrap-anywhere">{value}</dd>
    </div>
  );
}
