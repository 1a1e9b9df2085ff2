import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, useLayer } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { ContractArchiveList } from './contract_archive_list';
import { MyContractsScreen } from './my_contracts_screen';
import { ProviderArchiveCard, ShopReadinessCard } from './readiness_cards';

/** Opens the contract with the given number at once. */
export const MyContractsPage: PageView<{ contractNo?: string }> = observer(({ contractNo }) => {
  const layer = useLayer();
  // After a reload the contract is not opened again.
  const screen = useScreen((scope) => new MyContractsScreen(scope, layer?.isReopened ? '' : contractNo));
  const { archive, failure } = screen;
  return (
    <PageFrame title="我的合同" subtitle="查看每份合同与双方上传资料">
      <PullToRefreshList
        rows={archive ? [archive] : []}
        row={({ contracts, data }) => (
          <div className="flex flex-col gap-12">
            <ShopReadinessCard data={data} />
            <ProviderArchiveCard data={data} contracts={contracts} />
            <ContractArchiveList contracts={contracts} onOpen={screen.open} />
          </div>
        )}
        onRefresh={screen.refresh}
        isLoading={!archive && !failure}
        loadingText="正在加载合同档案"
        failureTitle="合同档案加载失败"
        failure={failure ?? ''}
        className="px-16 pt-10 pb-[calc(env(safe-area-inset-bottom,0px)+30px)]"
      />
    </PageFrame>
  );
});
