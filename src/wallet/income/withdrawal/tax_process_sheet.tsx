import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { type TaxBreakdown, taxExplanationText } from './tax_breakdown';

const showTaxProcess = (breakdown: TaxBreakdown, method: string) =>
  showContentSheet({
    title: '计税过程',
    body: () => (
      <>
        <dl className="flex flex-col divide-y text-13">
          {breakdown.map(([label, value]) => (
            <div key={label} className="grid grid-cols-[5fr_4fr] gap-8 py-10">
              <dt className="text-secondary">{label}</dt>
              <dd className="text-end font-bold break-keep tabular-nums wrap-anywhere">{value}</dd>
            </div>
          ))}
        </dl>
        <p className="mt-12 text-12 text-secondary">{taxExplanationText(method)}</p>
      </>
    ),
  });

interface TaxProcessLinkProps {
  breakdown: TaxBreakdown | undefined;
  /** The method of the withdrawal. The breakdown may have another one. */
  method: string;
}

/** Opens the calculation of a tax, if the backend sent it. */
export const TaxProcessLink = ({ breakdown, method }: TaxProcessLinkProps) =>
  breakdown ? (
    <TextLinkButton
      label="查看计税过程"
      onTap={() => showTaxProcess(breakdown, method)}
      className="tap py-5 text-12 text-accent"
    />
  ) : null;
