import { useState } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { DialogActions } from '@/ui_kit/overlays/dialog_button';
import { DialogCard } from '@/ui_kit/overlays/dialog_frame';
import CheckIcon from '~icons/ic/round-check';
import type { WebPermission } from './authorization_store';
import { permissionIcons, permissionLabels } from './permission_texts';

interface PromptParams {
  /** The host that asks, or "网页" if unknown. */
  name: string;
  /** Only set for mini programs. */
  title?: string;
  description?: string;
  permissions: readonly WebPermission[];
}

interface PermissionAnswer {
  allowed: boolean;
  /** Store the decision for later requests. */
  remember: boolean;
}

const PermissionPrompt: PageView<PromptParams, PermissionAnswer> = ({
  name,
  title = '',
  description = '',
  permissions,
  close,
}) => {
  const [remember, setRemember] = useState(true);
  const wanted = permissions.map((permission) => permissionLabels[permission]).join('、');
  const iconNames = Object.keys(permissionIcons) as WebPermission[];
  const Drawing = permissionIcons[iconNames.find((one) => permissions.includes(one))!];
  return (
    <DialogCard size="max-w-350 px-22 pt-22">
      <div className="flex flex-col items-center text-center">
        <span className="flex size-50 items-center justify-center rounded-full bg-accent-tint text-accent">
          <Drawing className="size-25" />
        </span>
        <h2 className="mt-14 text-19 font-black">允许访问{wanted}？</h2>
        {title.trim() && (
          <div className="mt-8">
            <p className="text-14 font-extrabold wrap-anywhere">{title}</p>
            {description.trim() && (
              <p className="mt-4 line-clamp-2 text-12 leading-[1.4] text-secondary">{description}</p>
            )}
          </div>
        )}
        <p className="mt-8 text-13 leading-normal wrap-anywhere text-secondary">
          {`${name} 请求使用${wanted}。仅在你确认后才会继续申请系统权限。`}
        </p>
        <Tappable
          role="checkbox"
          aria-checked={remember}
          onTap={() => setRemember(!remember)}
          className="tap mt-14 mb-18 flex items-center gap-8 text-12 font-bold text-secondary"
        >
          <span
            className={`flex size-20 items-center justify-center rounded-6 border border-accent transition-colors duration-160 ${
              remember ? 'bg-accent text-white' : 'bg-accent-tint text-transparent'
            }`}
          >
            <CheckIcon className="size-15" />
          </span>
          记住本次选择
        </Tappable>
      </div>
      <DialogActions
        confirmLabel="允许"
        cancelLabel="拒绝"
        onConfirm={() => close({ allowed: true, remember })}
        onCancel={() => close({ allowed: false, remember })}
      />
    </DialogCard>
  );
};

const permissionPrompt = page(() => PermissionPrompt, 'dialog');

/** Resolves with undefined if the prompt is closed without an answer. */
export const showPermissionPrompt = (params: PromptParams) => push(permissionPrompt, params);
