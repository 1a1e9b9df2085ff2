interface Post {
  text: string;
  pictures?: string[];
  video?: string;
  /** The code of the only game that it is suitable for. */
  gameCode?: string;
}

/** Posts about games, with the placeholders `{rank}` and `{game}`. */
export const gamePosts: Post[] = [
  { text: '晋级{rank}了，三个月，值。', pictures: ['rank-card'], gameCode: 'star' },
  { text: '{game}新版本打了一晚上，结论是：先别急着练新英雄，手感要等两天。', gameCode: 'star' },
  {
    text: '今晚的配合真的舒服，全程没人压力队友，边笑边赢。',
    pictures: ['star-victory', 'star-lobby'],
    gameCode: 'star',
  },
  { text: '缺一位会听指挥的队友，{rank}以上，八点开始，打到十一点。', gameCode: 'zero' },
  { text: '把这周的路线画在一张图上了，需要的自己存。', pictures: ['snow-map'], gameCode: 'snow' },
  { text: '差一点就第一，就差一点。', pictures: ['snow-first', 'match-history'], gameCode: 'snow' },
  { text: '给刚入坑{game}的朋友三句话：先活下来，再看地图，最后才是操作。', gameCode: 'snow' },
  { text: '复盘了十局，发现每次都死在同一个位置。', pictures: ['match-history'], gameCode: 'zero' },
  { text: '队友说我声音像刚睡醒，其实我真的刚睡醒。' },
  { text: '终于把这一关打过去了，手心全是汗', pictures: ['zero-score', 'desk-night'], gameCode: 'zero' },
  {
    text: '风景党今日打卡，{game}的黄昏看一百遍也不腻',
    pictures: ['cloud-view', 'mountain-lake', 'sea-panorama'],
    gameCode: 'cloud',
  },
  {
    text: '四个人挤在沙发上打派对局，笑到邻居来敲门',
    pictures: ['cube-podium', 'popcorn', 'fruit', 'milk-tea'],
    gameCode: 'cube',
  },
  { text: '从{rank}一路连跪，我决定先去吃碗面', pictures: ['noodles'], gameCode: 'ball' },
  { text: '冲线那一下全场安静了两秒', pictures: ['drift-finish'], gameCode: 'drift' },
  { text: '今日渔获，最大的一条拍照后放生了。', pictures: ['tide-catch', 'sea-panorama'], gameCode: 'tide' },
  { text: '加时绝杀！！！谁懂！！！', pictures: ['ball-match'], gameCode: 'ball' },
  { text: '有没有人也觉得{game}的背景音乐特别适合写作业' },
  {
    text: '这个赛季最后一局，留给一直陪我打的你们。',
    pictures: ['star-lobby', 'rank-card', 'desk-night', 'milk-tea', 'star-victory'],
    gameCode: 'star',
  },
];

/** Posts about everything else. */
export const lifePosts: Post[] = [
  { text: '新桌面第一天，先不放零食，先不放。', pictures: ['desk-day', 'keyboard'] },
  { text: '', pictures: ['night-street'] },
  { text: '下雨天，咖啡，一局慢棋。', pictures: ['rain-cafe'] },
  { text: '晚风和歌都刚刚好', video: 'balcony' },
  { text: '下雨天适合慢慢打一局', video: 'rain' },
  { text: '今天的落日分你一半', video: 'sea' },
  { text: '许个愿，下一局就赢', video: 'lanterns' },
  { text: '收工跳一段', video: 'dance' },
  {
    text: '山里两天没信号，回来一看，车队群 999+',
    pictures: ['mountain-lake', 'sea-panorama', 'night-street', 'rain-cafe', 'fruit', 'noodles'],
  },
  { text: '开黑续命三件套，缺一不可', pictures: ['milk-tea', 'popcorn', 'fruit'] },
  { text: '键盘清了一遍，扫出来的猫毛可以再织一只猫。', pictures: ['keyboard', 'desk-day'] },
  { text: '耳机换了新的，才知道以前一直听错方向', pictures: ['headset'] },
  {
    text: '整理相册，原来这一年和大家一起打了这么多局',
    pictures: [
      'star-victory',
      'star-lobby',
      'snow-first',
      'cloud-view',
      'cube-podium',
      'drift-finish',
      'ball-match',
    ],
  },
  {
    text: '八张图讲完我的周末',
    pictures: [
      'rain-cafe',
      'desk-day',
      'noodles',
      'milk-tea',
      'tide-catch',
      'popcorn',
      'night-street',
      'headset',
    ],
  },
  {
    text: '关于怎么和陌生队友说第一句话：\n\n1. 先打招呼，再说自己会什么。\n2. 别一上来就问别人会不会玩。\n3. 输了先说自己的失误。\n4. 赢了记得夸夸队友。\n\n就这四条，我靠它交到了现在一半的朋友。剩下一半是他们介绍的。',
  },
  { text: '有人一起早起打一局再上班吗，七点，只打一局，真的只打一局。' },
];

/** Comments that fit any post. */
export const commentTexts = [
  '太稳了',
  '真实',
  '说的就是我',
  '蹲一个后续',
  '哈哈哈哈哈哈',
  '这条我给满分',
  '下次喊上我',
  '羡慕了',
  '给大佬跪了',
  '你们真的不睡觉吗',
  '路过，点个赞',
  '今晚还在线吗',
  '笑死，太有画面了',
];

export const pictureCommentTexts = ['这张好看，存了', '求同款', '拍得真好'];

export const replyTexts = [
  '真的',
  '来来来',
  '下次一起',
  '私信你了',
  '不会吧',
  '哈哈是的',
  '等你',
  '我也是这么想的',
  '周五见',
];
