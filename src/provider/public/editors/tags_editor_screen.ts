/*
 * Holds the tags being edited together with the text typed but not yet added, both in one draft.
 * Adding, removing and typing replace values in that draft, and the getters read from it. Saving
 * first turns the typed text into a tag, then sends texts and colours as two lists along with the
 * shop's version.
 */
import { makeAutoObservable } from 'mobx';
import { type FormDraft, openDraft } from '@/ui_kit/inputs/form_draft';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { ProviderEdit } from '../../centre/provider_centre_store';
import type { ProviderShop } from '../../centre/provider_record';
import { tagColorAt, tagPalette } from '../provider_tag';
import { saveProviderTags } from '../public_provider_api';

const MAX_TAGS = 8;
export const MAX_TAG_LENGTH = 12;

interface Tag {
  text: string;
  color: string;
}

interface Written {
  tags: readonly Tag[];
  /** The text in the input field. */
  input: string;
}

/**
 * Pairs the two stored lists by position. For three tags and one stored colour, tagColorAt is
 * asked for places 1 and 2 as well and has to supply a colour there.
 */
const savedIn = ({ tags, tagColors }: Pick<ProviderShop, 'tags' | 'tagColors'>): Written => ({
  tags: tags.map((text, place) => ({ text, color: tagColorAt(tagColors, place) })),
  input: '',
});

/** Edits a provider's tags. */
export class TagsEditorScreen {
  readonly draft: FormDraft<Written>;
  private readonly edit: ProviderEdit;

  constructor(
    readonly scope: ScreenScope,
    shop: Pick<ProviderShop, 'tags' | 'tagColors' | 'version'>,
  ) {
    this.draft = openDraft('provider_tags', savedIn(shop));
    this.edit = new ProviderEdit({ shop }, (newest) => {
      if (newest.shop) this.draft.follow(savedIn(newest.shop));
    });
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get tags() {
    return this.draft.values.tags;
  }

  get input() {
    return this.draft.values.input;
  }

  get isFull() {
    // Not an equality test, so a loaded list of more than eight also counts as full.
    return this.tags.length >= MAX_TAGS;
  }

  setInput(input: string) {
    this.draft.change({ input });
  }

  /** Adds the typed tag. An invalid one stays in the field. */
  addTag() {
    const text = this.input.trim();
    if (!text) return;
    // Checked before the limit, so typing an existing tag clears the field without a warning even
    // when there are eight.
    const isKnown = this.tags.some((tag) => tag.text === text);
    if (!isKnown && this.isFull) return showWarningToast('主页标签最多添加 8 个');
    const tags = isKnown ? this.tags : [...this.tags, { text, color: this.nextColor() }];
    this.draft.change({ tags, input: '' });
  }

  /** Neighbouring tags get different colours. */
  private nextColor(): string {
    // With no tags yet nothing is filtered out, and the whole palette can be drawn from.
    const others = tagPalette.filter((color) => color !== this.tags.at(-1)?.color);
    return others[Math.floor(Math.random() * others.length)]!;
  }

  removeTag(text: string) {
    this.draft.change({ tags: this.tags.filter((tag) => tag.text !== text) });
  }

  /** Also adds the tag in the input field, or saves nothing if that fails. Returns whether they were saved. */
  async save(): Promise<boolean> {
    this.addTag();
    // After addTag, text is left here just when the list was full. A field of blanks passes and
    // does not prevent saving.
    if (this.input.trim()) return false;
    // The version of the shop is the second argument; the skills editor uses the first. Both lists
    // come from the same array, which keeps each colour at the place of its text.
    const write = (_: number, version: number) =>
      saveProviderTags(
        this.tags.map(({ text }) => text),
        this.tags.map(({ color }) => color),
        version,
      );
    const save = () => this.edit.save(write);
    return (await this.draft.save(save, { done: '主页标签已保存' })) !== undefined;
  }
}
